import { messageOf, recordOf } from "../../base";
import { isSure } from "../../frame";
import type { DialogHandle } from "../../frame/types";
import type { CorvaneHistoryDeps, ProjectVersion } from "../types";
import type { HistoryState } from "./state";

/** The History window that a version is made current from. */
interface From {
  state: Pick<HistoryState, "dir" | "head">;
  dialog: Pick<DialogHandle, "close" | "setStatus">;
  isOpen(): boolean;
  /** Its strip is loaded again from the newest version. */
  startAfresh(): void;
}

export interface Reverting {
  makeCurrent(version: ProjectVersion, from: From): Promise<void>;
}

/** The way back to a saved version: it becomes the newest one, and those after it are kept. */
export function createReverting(deps: CorvaneHistoryDeps): Reverting {
  const { toast } = deps;
  let isUnderWay = false;

  async function makeCurrent(version: ProjectVersion, from: From): Promise<void> {
    if (isUnderWay) return;
    const closed = deps.readOnly?.();
    if (closed) return void toast(closed, true);
    isUnderWay = true;
    try {
      if (!(await isWanted(version)) || !from.isOpen()) return;
      from.dialog.setStatus(`Making version ${version.n} current…`);
      if (await deps.beforeRevert()) await goBack(version, from);
    } finally {
      isUnderWay = false;
      from.dialog.setStatus();
    }
  }

  async function goBack({ n }: ProjectVersion, from: From): Promise<void> {
    const { dir, head } = from.state;
    let answer: Response;
    let said: Record<string, unknown>;
    try {
      const json = { dir, n, ...(head && { based_on: head }) };
      answer = await deps.api("version/revert", { method: "POST", json, allow409: true });
      said = recordOf(await answer.json().catch(() => null));
    } catch (error) {
      toast(`Couldn't go back to version ${n}: ${messageOf(error)}`, true);
      return;
    }
    if (answer.status === 409 && said.reason === "busy") return offerJobs(n, from);
    if (answer.status === 409 && said.reason === "behind") {
      toast("This project has newer versions than the ones shown. History is up to date now: choose again.", true);
    } else if (!answer.ok) {
      toast(`Couldn't go back to version ${n}: ${said.error || `HTTP ${answer.status}`}`, true);
      return;
    } else {
      // Another project may have been opened meanwhile: that one is as it was.
      if (deps.project()?.dir === dir) await deps.reverted(said);
      const savedAs = recordOf(said.version).n;
      const number = savedAs === undefined ? "" : ` (saved as version ${savedAs})`;
      const note = said.note ? ` ${said.note}` : "";
      toast(`Version ${n} is current again${number}. Everything after it is still in History.${note}`, !!note);
    }
    if (from.isOpen()) from.startAfresh();
  }

  async function offerJobs(n: number, { dialog }: From): Promise<void> {
    const why = `Merro is working in this project right now. Pause its job, then go back to version ${n}.`;
    if (!(await isSure("Pause the job first", why, "Open Jobs"))) return;
    dialog.close();
    deps.openJobs();
  }

  return { makeCurrent };
}

const isWanted = ({ n }: ProjectVersion): Promise<boolean> =>
  isSure(
    `Make version ${n} current?`,
    `Version ${n} becomes the newest version of this project, saved as a new version. Nothing is lost: the versions after it, Merro's work included, stay in History, and you can bring any of them back.`,
    "Make This Current",
  );
