import { Dialogs } from "../../frame";
import { folderName } from "./recent";

/** A project as its store lists it. */
export interface ListedProject {
  dir: string;
  /** Its folder's. */
  name?: string;
  map: string;
  title: string;
  layers: number;
  instruments: number;
  modified: string | number;
}

export const timeOf = ({ modified }: ListedProject): number => new Date(modified).getTime() || 0;

/** Two jobs of one title are told apart by their folders. */
export function titleAmong<T extends { title: string; map: string }>(one: T, all: readonly T[]): string {
  const isAlone = all.filter(({ title }) => title === one.title).length < 2;
  return isAlone ? one.title : `${one.title} (${folderName(one.map)})`;
}

/** One of a row's, read with what the row is. `why`: it can't be pressed now. */
export function button(
  label: string,
  title: string,
  run: () => unknown,
  why?: string | null | false,
): HTMLButtonElement {
  const made = Dialogs.ui.button(label, run, { title: why || undefined });
  made.setAttribute("aria-label", `${label} ${title}`);
  made.disabled = !!why;
  return made;
}
