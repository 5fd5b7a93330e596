import { h } from "../../../../base";
import { CorvaneKeys, doneAt, icon } from "../../../../frame";
import type { Later } from "../../context";
import type { ConsoleHost } from "../../types";
import { kilobytes } from "../asking/sent-text";
import type { ChatForm } from "../parts";
import { STAYS_HERE } from "../project/project-words";
import { createClear } from "./clear";
import { createWhichProject, PROJECT_CHANGED } from "./which-project";

const STILL_REPLYING = "Merro is still replying. Send this when it's done, or stop it with the ■ button.";
const FILES_STAY = " Attached files stay on this computer for now.";

/** The message box. What is in it stays there until the moment it is sent. */
export function createForm(host: ConsoleHost, later: Later): ChatForm {
  const { chat, toast, connection, map } = host;
  const { input, files: row, file: picker } = chat;
  const form: ChatForm = {
    pending: [],
    renderFiles,
    autosize,
    giveBack,
    takeOut,
    whichProject: createWhichProject(host, later),
    tooOldForMerro,
  };
  let submitting = false;
  let pressedAt: number | undefined;
  const words = (): string => input.value.trim();
  const isEmpty = (): boolean => !words() && !form.pending.length;

  async function submit(): Promise<void> {
    if (pressWhileLive("button") || isEmpty() || submitting) return;
    submitting = true;
    const about = map.path;
    const { pending } = form;
    try {
      const canAsk = await later().asking.canAsk();
      if (tooOldForMerro()) return;
      if (about && map.path !== about) {
        toast(PROJECT_CHANGED, true);
        return;
      }
      if (!about && map.path && !form.pending.length) form.pending = pending; // the page has only now opened its project
      if (canAsk && !(await form.whichProject())) return;
      if (later().asking.live)
        toast(STILL_REPLYING); // the project shown meanwhile has a job that goes on
      else if (!isEmpty()) send(canAsk);
    } finally {
      submitting = false;
    }
  }

  function send(canAsk: boolean): void {
    const { asking } = later();
    const text = words();
    const files = form.pending;
    input.value = "";
    autosize();
    form.pending = [];
    renderFiles();
    if (canAsk) void asking.askMerro(text, files);
    else {
      const names = files.map(({ name }) => name);
      asking.add("user", text, names);
      setTimeout(() => asking.add("note", names.length ? STAYS_HERE + FILES_STAY : STAYS_HERE), 250);
    }
  }

  /** While a reply comes, the button does what it shows. The key only ever sends. */
  function pressWhileLive(from: "button" | "key"): boolean {
    const { asking, jobLine } = later();
    if (!asking.live) return false;
    const mode = asking.sendMode(pressedAt);
    const job = asking.liveJob();
    if (mode === "job" && job) void jobLine.answerJob(job, words(), [...form.pending]);
    else if (mode === "sending" && (from === "button" || job || asking.live.starting)) return true;
    else if (from === "button") asking.stopLive();
    else toast(STILL_REPLYING);
    return true;
  }

  /** Says so itself. Nothing in the box is touched. */
  function tooOldForMerro(): boolean {
    if (!later().asking.connected() || !connection.level.old) return false;
    later().connection.merroTooOld();
    toast("Reload Corvane to work with Merro", true);
    return true;
  }

  function giveBack(text: string, files: readonly File[] = []): void {
    input.value = [text, input.value].filter((part) => part.trim()).join("\n");
    autosize();
    form.pending = [...files, ...form.pending];
    renderFiles();
  }

  function takeOut(text: string, files: readonly string[] = []): void {
    if (words() !== text.trim()) return;
    input.value = "";
    autosize();
    form.pending = form.pending.filter(({ name }) => !files.includes(name));
    renderFiles();
  }

  function autosize(): void {
    input.style.height = "";
    const { scrollHeight, offsetHeight, clientHeight } = input;
    if (scrollHeight > clientHeight) input.style.height = `${scrollHeight + offsetHeight - clientHeight}px`;
  }

  /** Its words break into other lines in another width, and a closed chat's box has none. */
  let width = 0;
  new ResizeObserver(() => {
    if (input.clientWidth === width) return;
    width = input.clientWidth;
    if (width) requestAnimationFrame(autosize);
  }).observe(input);

  function renderFiles(): void {
    row.hidden = !form.pending.length;
    row.replaceChildren(...form.pending.map(chipOf));
    later().asking.showSend();
  }

  function chipOf(file: File): HTMLElement {
    const label = `Remove ${file.name}`;
    const remove = () => {
      form.pending = form.pending.filter((other) => other !== file);
      renderFiles();
    };
    const cross = h("button", {
      type: "button",
      class: "icon-btn",
      title: label,
      "aria-label": label,
      onclick: remove,
    });
    cross.append(icon("close"));
    const title = `${file.name} (${kilobytes(file.size)})`;
    return h("span", { class: "chat-file", title }, h("span", { text: file.name }), cross);
  }

  for (const press of ["click", "keydown"] as const) {
    chat.form.addEventListener(press, (event) => (pressedAt = doneAt(event)), { capture: true });
  }
  chat.form.addEventListener("submit", (event) => {
    event.preventDefault();
    void submit();
  });
  input.addEventListener("keydown", (event) => {
    if (event.isComposing || !CorvaneKeys.is(event, "chat.send")) return;
    event.preventDefault();
    if (!pressWhileLive("key")) void submit();
  });
  input.addEventListener("input", () => {
    autosize();
    later().asking.showSend();
  });
  chat.stop.addEventListener("click", () => later().asking.stopLive());
  chat.attach.addEventListener("click", () => picker.click());
  picker.addEventListener("change", () => {
    form.pending = [...form.pending, ...(picker.files ?? [])];
    picker.value = "";
    renderFiles();
    input.focus({ preventScroll: true });
  });
  chat.clear.addEventListener("click", createClear(host, later));
  return form;
}
