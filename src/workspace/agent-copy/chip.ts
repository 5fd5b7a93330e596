import { h } from "../../base";
import type { KeptSpace } from "../console/types";
import { $ } from "../page/basics";
import type { AgentProjectCopy } from "./types";

export interface CopyChip {
  /** Brings its tooltip up to date. */
  tell(): void;
  remove(): void;
}

interface ChipOptions {
  signIn(): void;
  /** Where the agent's documents are kept on this device. */
  space(): KeptSpace | null;
}

/** In the app bar while the agent isn't connected: what is open in place of its project. */
export function createChip(copy: AgentProjectCopy | null, { signIn, space }: ChipOptions): CopyChip {
  const at = timeOf(copy?.at);
  const chip = h("button", {
    type: "button",
    class: "bar-chip",
    text: `${copy ? `Copy from ${at}` : "Your last project is with Merro"} · Sign In to Use Merro`,
    onclick: signIn,
    onpointerenter: tell,
  });

  function tell(): void {
    chip.title = copy
      ? describe(copy, at, space())
      : "You were last working on one of Merro's projects. Sign in to open it.";
  }

  tell();
  $("#menubar").after(chip);
  return { tell, remove: () => chip.remove() };
}

export const wordsOnCopy = ({ title, at }: AgentProjectCopy): string =>
  `This is the copy of ${title || "your project"} kept on this device from ${timeOf(at)}. Merro may have worked on it since: Sign In to Use Merro to see it as it is now.`;

function describe({ title }: AgentProjectCopy, at: string, space: KeptSpace | null): string {
  const place = space?.visible ? `, and are in ${space.place || "Documents › Corvane"} on this device` : "";
  return `Merro isn't connected. This is the copy of ${title || "Merro's project"} kept on this device from ${at}, to view. Merro may have worked on it since. Its documents downloaded so far open here${place}. Sign in to see it as it is now and work on it with Merro.`;
}

function timeOf(at: number | undefined): string {
  const time = new Date(at || Date.now());
  const day = time.toLocaleDateString(undefined, { month: "short", day: "numeric" });
  return `${day} ${time.toLocaleTimeString(undefined, { hour: "numeric", minute: "2-digit" })}`;
}
