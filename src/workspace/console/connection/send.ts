import { h, messageOf } from "../../../base";
import { Dialogs, isSure } from "../../../frame";
import type { DialogHandle } from "../../../frame/types";
import { loadCorvaneProject } from "../../../store";
import type { ProjectStorage } from "../../../store/types";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ConnectionParts } from "./parts";

const SEND = {
  title: "Send to Merro",
  none: "There are no projects on this computer to send.",
  which: "Which project on this computer do you want to send to Merro?",
};

interface Listed {
  map: string;
  title: string;
  name?: string;
  modified?: unknown;
}

type Host = Pick<ConsoleHost, "build" | "edition" | "storage" | "toast" | "projectStore" | "map" | "project">;

/** Gives the agent a copy of a project that is kept on this device. Nothing here writes to the device's own store. */
export function createSending(host: Host, later: Later<"signIn">): ConnectionParts["sending"] {
  const { build, edition, storage, toast, projectStore, project, map: window } = host;
  let isSending = false;

  async function sendToMerro(map?: string): Promise<void> {
    if (!edition.DESK_CONNECT) return;
    if (!edition.MERRO_DESK) {
      if (map) void later().signIn.merroConnectDialog(undefined, { sendAfter: map });
      else toast("Open a project first (File › Open project).", true);
      return;
    }
    let here: Listed[];
    try {
      here = (await storage.computer.apiJSON<{ projects: Listed[] }>("projects")).projects;
    } catch (error) {
      toast(`Couldn't read the projects on this computer: ${messageOf(error)}`, true);
      return;
    }
    if (!map) return choose(here);
    const project = here.find((one) => one.map === map);
    if (!project) {
      toast("That project isn't on this computer any more.", true);
      return;
    }
    const body = `Send "${project.title}" to Merro? Merro gets its own copy; the copy on this computer stays as it is.`;
    if (!(await isSure(SEND.title, body, "Send"))) return;
    if (isSending) {
      toast("Corvane is still sending a project to Merro. Send this one when it's done.", true);
      return;
    }
    isSending = true;
    await send(project).finally(() => {
      isSending = false;
    });
  }

  function choose(here: readonly Listed[]): void {
    const rows = here
      .toSorted((one, other) => timeOf(other) - timeOf(one))
      .map(({ map, title }) => {
        const onclick = () => {
          dialog.close();
          void sendToMerro(map);
        };
        return h("button", { type: "button", class: "btn", text: title, onclick });
      });
    rows[0]?.setAttribute("autofocus", "");
    const body = h("div", { class: "send-list" }, h("p", { text: rows.length ? SEND.which : SEND.none }), ...rows);
    const dialog = Dialogs.open({ title: SEND.title, body, actions: [{ label: "Close", primary: !rows.length }] });
  }

  async function send({ map, title }: Listed): Promise<void> {
    const line = h("p", { role: "status", text: `Packing "${title}"…` });
    const dialog = Dialogs.open({ title: SEND.title, body: line, actions: [{ label: "Close" }] });
    const say = (words: string) => {
      line.textContent = words;
    };
    /** The owner may have closed the dialog meanwhile: the send goes on, and its end is told all the same. */
    const isSeen = () => dialog.el.isConnected;
    try {
      const { packFile, inspectFile, safeJob, unpack } = await loadCorvaneProject();
      const { file } = await packFile(computerStore(storage), map, {
        app: { name: "Corvane", version: build.version ?? "" },
      });
      const { manifest, job } = await inspectFile(file);
      const theirs = (await storage.apiJSON<{ projects: Listed[] }>("projects")).projects;
      const folder = await folderFor(safeJob(job), theirs, say);
      if (!folder) return dialog.close();

      const total = (manifest?.files?.length ?? 0) + 1;
      say(`Sending "${title}"…`);
      const store = counted(projectStore, (n) => say(`Sending "${title}"… ${Math.min(n, total)} of ${total} files`));
      const sent = await unpack(store, file, folder);
      if (project.now?.map === sent.map) {
        project.end(); // the copy has taken its place
        void window.refresh();
      }
      const words = `Sent. "${title}" is with Merro now.${withoutWords(sent.missing)}`;
      if (!isSeen()) toast(words);
      else {
        say(words);
        offerToOpen(dialog, sent.map);
      }
    } catch (error) {
      const words = `It wasn't sent: ${messageOf(error)} Nothing on this computer changed.`;
      if (isSeen()) say(words);
      else toast(words, true);
    }
  }

  function offerToOpen(dialog: DialogHandle, map: string): void {
    const onclick = () => {
      dialog.close();
      void window.open(map); // Open recent may know this path as the device's
    };
    const button = h("button", { type: "button", class: "btn primary", text: "Open It", onclick });
    dialog.foot.append(button);
    button.focus();
  }

  return { sendToMerro };
}

/** What was left out on purpose has its reason. */
function withoutWords(missing: readonly { reason?: string }[]): string {
  const lost = missing.filter(({ reason }) => !reason).length;
  if (!lost) return "";
  return ` ${lost === 1 ? "1 file it refers to wasn't" : `${lost} files it refers to weren't`} found on this computer.`;
}

/** Where it goes with the agent; null when the owner thinks better of it. */
async function folderFor(name: string, theirs: readonly Listed[], say: (words: string) => void) {
  const old = theirs.find((project) => project.name === name);
  if (!old) return { name, replace: false };
  const there = `Merro already has a project called "${old.title}".`;
  say(there);
  const { freeJob } = await loadCorvaneProject();
  const free = await freeJob(name, async (free) => theirs.some((project) => project.name === free));
  return Dialogs.choose({
    title: "Merro Already Has This Project",
    body: `${there} Keep Both sends this one as a separate project; Replace puts it in place of Merro's.`,
    choices: [
      { label: "Cancel", value: null },
      { label: "Keep Both", value: { name: free, replace: false } },
      { label: "Replace", value: { name, replace: true }, primary: true },
    ],
  });
}

/** What can't be read counts as the oldest. */
const timeOf = ({ modified }: Listed): number => new Date(modified as string | number).getTime() || 0;

/** The device's own store, which stays readable while the page works on the agent's. */
function computerStore({ computer }: Pick<ConsoleHost["storage"], "computer">): ProjectStorage {
  const file = (path: string) =>
    computer.api(`file?path=${encodeURIComponent(path)}`).then(
      (answer) => answer.blob(),
      () => null,
    );
  return {
    root: computer.OUTBOX,
    list: async (dir) => (await computer.apiJSON(`files/list?dir=${encodeURIComponent(dir)}`)).files,
    file,
    async read(path) {
      const found = await file(path);
      return found && new Uint8Array(await found.arrayBuffer());
    },
  };
}

function counted(store: ProjectStorage, told: (written: number) => void) {
  let written = 0;
  return {
    ...store,
    async write(path: string, file: Uint8Array | Blob) {
      await store.write!(path, file);
      told(++written);
    },
  };
}
