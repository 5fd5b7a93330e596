import { counted } from "../../base";
import { fold } from "./account";
import { esc } from "./escape";
import type { ReplyStep } from "./types";

interface Line {
  icon: string;
  text: string;
  count: number;
  isRunning: boolean;
  details: string[];
}

/** Lines that no step of the agent's gave: what it is about while it works. */
export interface Waiting {
  thinking: boolean;
  recovering: boolean;
}

const DROPPED = "The connection dropped, but Merro is still working: its reply shows here when it's done.";

/** The agent's steps as a list that grows; `waiting` adds what is going on beside them. */
export function liveSteps(steps: readonly ReplyStep[], { thinking, recovering }: Waiting): string {
  const lines = linesOf(steps);
  const running = { count: 1, isRunning: true, details: [] };
  if (thinking) lines.push({ icon: "💭", text: "Merro is thinking…", ...running });
  if (recovering) lines.push({ icon: "↻", text: DROPPED, ...running });
  return listOf(lines, true);
}

/** The steps of what has ended, folded away. */
export function foldedSteps(steps: readonly ReplyStep[]): string {
  const list = listOf(linesOf(steps), false);
  const count = steps.length;
  return list && fold("steps", `What Merro did · ${counted(count, "step")}`, list);
}

/** Steps that say the same one after the other are one line. */
function linesOf(steps: readonly ReplyStep[]): Line[] {
  const lines: Line[] = [];
  for (const { icon = "", text, status, detail } of steps) {
    if (!text) continue;
    let line = lines.at(-1);
    if (line?.text !== text) {
      line = { icon, text, count: 0, isRunning: false, details: [] };
      lines.push(line);
    }
    line.count++;
    line.isRunning ||= status === "running";
    if (detail) line.details.push(detail);
  }
  return lines;
}

function listOf(lines: readonly Line[], isLive: boolean): string {
  if (!lines.length) return "";
  const items = lines.map(({ icon, text, count, isRunning, details }) => {
    const times = count > 1 ? `<span class="gc-step-count"> ×${count}</span>` : "";
    const more = details.length ? `<code class="gc-step-detail">${esc(details.join("\n"))}</code>` : "";
    const words = `<span>${esc(text)}${times}${more}</span>`;
    return `<li class="${isLive && isRunning ? "live" : "done"}"><span class="gc-step-icon">${esc(icon)}</span>${words}</li>`;
  });
  return `<ul class="gc-steps">${items.join("")}</ul>`;
}
