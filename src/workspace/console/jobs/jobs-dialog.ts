import type { JobRecord } from "../../../agent/types";
import { h, isRecord, listOf, messageOf, recordOf } from "../../../base";
import { Dialogs } from "../../../frame";
import { type RowNeeds, rowOf } from "./job-row";
import { isOpenJob } from "./line";

const REFRESH_MS = 3000;

const NONE = "No jobs yet. Turn Auto on and ask Merro, or start jobs from a list of addresses.";
const lead = (atATime: string) =>
  `Jobs run on this Corvane server, ${atATime} at a time, and carry on with Corvane closed.`;

/** Every job on the server, newest first, with what can be done about each. */
export function openJobs(needs: Omit<RowNeeds, "reload" | "close">, openNewJobs: () => void): void {
  const { host } = needs;
  const words = h("p", { class: "hint", text: lead("a few") });
  const list = h("div", { class: "ui-rows job-list", text: "Loading…" });
  const rows = new Map<string, { drawnAs: string; el: HTMLElement }>();
  let newest = 0;
  let isClosed = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const dialog = Dialogs.open({
    title: "Jobs",
    wide: true,
    body: h("div", {}, words, list),
    actions: [
      { label: "Add addresses…", run: addAddresses },
      { label: "Close", primary: true },
    ],
    onClose() {
      isClosed = true;
      newest++; // the look under way draws nothing any more
      clearTimeout(timer);
    },
  });
  void load({ wake: true }); // the owner asks; later looks come by themselves, and wake nobody

  function addAddresses(): boolean {
    dialog.close();
    openNewJobs();
    return false;
  }

  async function load(options: { wake?: true; noWake?: true } = { noWake: true }): Promise<void> {
    if (isClosed) return; // a press whose answer came after it
    clearTimeout(timer);
    const mine = ++newest;
    let answer: unknown;
    try {
      answer = await host.storage.apiJSON("jobs", options);
    } catch (error) {
      if (mine !== newest) return;
      rows.clear();
      list.replaceChildren(`Couldn't list the jobs: ${messageOf(error)}`);
      return;
    }
    if (mine !== newest) return;
    const { jobs, parallel } = recordOf(answer);
    words.textContent = lead(String(parallel ?? "a few"));
    draw(listOf(jobs).filter(isRecord) as unknown as JobRecord[]);
  }

  /** Only the rows that changed are made anew, so that the focus and a press under way stay where they are. */
  function draw(jobs: readonly JobRecord[]): void {
    const drawn = jobs.map((job) => {
      const drawnAs = JSON.stringify({ ...job, n: 0, updated: 0 });
      const old = rows.get(job.id);
      if (old?.drawnAs === drawnAs) return old.el;
      const el = rowOf(job, { ...needs, reload: () => void load(), close: () => dialog.close() });
      rows.set(job.id, { drawnAs, el });
      return el;
    });
    const focus = focusIn(list);
    list.replaceChildren(...(drawn.length ? drawn : [NONE]));
    focus();
    if (jobs.some(isOpenJob)) timer = setTimeout(load, REFRESH_MS);
  }

  /** Gives back what returns the focus to the same button of the same job. */
  function focusIn(list: HTMLElement): () => void {
    const focused = list.ownerDocument.activeElement as HTMLElement | null;
    const id = list.contains(focused) && focused!.closest<HTMLElement>("[data-row]")?.dataset.row;
    if (!focused || !id) return () => {};
    return () => {
      if (focused.isConnected) focused.focus();
      else {
        const buttons = [...(rows.get(id)?.el.querySelectorAll("button") ?? [])];
        (buttons.find(({ textContent }) => textContent === focused.textContent) ?? buttons[0])?.focus();
      }
    };
  }
}
