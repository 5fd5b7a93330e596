import { counted, h, listOf, messageOf, recordOf } from "../../../base";
import { Dialogs } from "../../../frame";
import type { DialogHandle } from "../../../frame/types";
import { Unheard } from "../chat/asking/errands";
import { MERRO_TASKS } from "../chat/tasks";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";

const MOST = 50;

const EACH_PROJECT = "One address per line. Corvane makes a project for each";
const WORK_BACK = "from the current owner's deed back to the deeds and plans that created its lines.";
const BY_THEMSELVES = `${EACH_PROJECT}, and Merro researches each one by itself: ${WORK_BACK} The jobs run on this Corvane server, a few at a time, and carry on with Corvane closed.`;
const STEP_BY_STEP = `${EACH_PROJECT}, and a job for Merro on each: ${WORK_BACK} New jobs start with Auto off (File › Settings › Merro), so Merro takes the first step on each, then waits for you in Merro › Jobs.`;
const UNHEARD =
  "The connection broke, so it isn't known whether Merro got the jobs. See whether they are here before you start them again. (Their projects are made: File › Open project.)";
const FEES =
  "Registry fees and sign-ins are your firm's to set up: a job that needs one waits for you in Merro › Jobs.";

/** A project and a research job for each of many addresses. */
export function createNewJobs(
  { storage, toast, madeProject }: ConsoleHost,
  later: Later,
  openJobs: () => void,
): () => void {
  /** Addresses that got no project, and what was to be known of them: they stand there the next time. */
  const unsent = { addresses: [] as string[], note: "" };

  return () => {
    const { auto } = later();
    const words = h("p", {});
    const showWords = () => {
      words.textContent = auto.autoNew === false ? STEP_BY_STEP : BY_THEMSELVES;
    };
    showWords();
    void auto.readAutoNew().then(showWords);

    const addresses = h("textarea", {
      class: "field",
      rows: 8,
      autofocus: true,
      placeholder: "12 Mill Road, Ashby, Massachusetts\nTax map 14, lot 7, Ashby, Massachusetts",
    });
    const note = h("textarea", { class: "field", rows: 2, placeholder: "Where to start, what to leave alone…" });
    addresses.value = unsent.addresses.join("\n");
    note.value = unsent.note;
    const start = (dialog: DialogHandle): boolean => {
      const list = addressesIn(addresses.value);
      const trouble = !list.length
        ? "Put in an address, one per line."
        : list.length > MOST && `At most ${MOST} addresses at a time (${list.length} here).`;
      if (!trouble) {
        void startJobs(list, note.value.trim());
        return true;
      }
      dialog.setStatus(trouble, true);
      addresses.focus();
      return false;
    };
    Dialogs.open({
      title: "New jobs from addresses",
      wide: true,
      body: h(
        "div",
        { class: "ask", "data-work": "" },
        words,
        h("label", { class: "ask-label" }, "Addresses", addresses),
        h("label", { class: "ask-label" }, "Anything Merro should know, for every job (optional)", note),
        h("p", { class: "hint", text: FEES }),
      ),
      actions: [{ label: "Cancel" }, { label: "Start the jobs", primary: true, run: start }],
    });
  };

  /** The dialog has closed by now: it goes on by itself. */
  async function startJobs(list: readonly string[], extra: string): Promise<void> {
    toast(`Making ${counted(list.length, "project")}…`);
    const jobs: { title: string; address: string; message: string; project: { map: string; chain: string } }[] = [];
    Object.assign(unsent, { addresses: [], note: extra });
    for (const address of list) {
      try {
        const { map, chain } = await storage.apiJSON("projects", { method: "POST", json: { title: address } });
        madeProject(map);
        jobs.push({
          title: address,
          address,
          project: { chain, map },
          message: messageFor(address, extra, map, chain),
        });
      } catch (error) {
        unsent.addresses.push(address);
        toast(`Couldn't make a project for ${address}: ${messageOf(error)}`, true);
      }
    }
    if (!jobs.length) return;
    let started = jobs.length;
    try {
      await later().errands.post("jobs", { jobs });
    } catch (error) {
      if (!(error instanceof Unheard)) {
        toast(`Couldn't start the jobs: ${messageOf(error)} (Their projects are made: File › Open project.)`, true);
        return;
      }
      started = await jobsOn(jobs.map(({ project }) => project.map));
    }
    if (!unsent.addresses.length) unsent.note = "";
    if (started) toast(`Merro started ${counted(started, "job")}.`);
    else toast(UNHEARD, true, 12_000);
    openJobs();
  }

  /** How many the server has on these new projects; none also where it can't say. */
  async function jobsOn(maps: readonly string[]): Promise<number> {
    const answer: unknown = await storage.apiJSON("jobs").catch(() => null);
    return listOf(recordOf(answer).jobs).filter((job) => maps.includes(String(recordOf(recordOf(job).project).map)))
      .length;
  }

  function messageFor(address: string, extra: string, map: string, chain: string): string {
    const task = MERRO_TASKS.research({ event: "", lot: `the parcel at ${address}` });
    return later().project.tagInText(task, extra, [
      `Project: ${address}`,
      `Parcel: ${address}`,
      `Map: ${map}`,
      `Chain of title: ${chain} (new: no instruments yet)`,
    ]).text;
  }
}

/** The lines, one for each address, whatever their spacing and capitals. */
export function addressesIn(text: string): string[] {
  const lines = text.split(/\r?\n/).map((line) => line.trim().replace(/\s+/g, " "));
  const byWords = new Map<string, string>();
  for (const line of lines) if (line && !byWords.has(line.toLowerCase())) byWords.set(line.toLowerCase(), line);
  return [...byWords.values()];
}
