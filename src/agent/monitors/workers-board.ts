/*
 * Draws the workers' answers and keeps a good view on screen while later ones can't be read. show
 * takes an answer, draws it and remembers it in last; failed is for when none came. Both turn to
 * stay when a good view exists, which leaves the drawing alone and marks its time as stale. The
 * pickers are given look, and their query serves as the board's own.
 */
import { h, listOf } from "../../base";
import { hint, settle } from "./layout";
import { clock } from "./times";
import type { Workers } from "./workers-answer";
import { crew } from "./workers-crew";
import { createPickers } from "./workers-pickers";
import { legend, upNext } from "./workers-queue";

export interface WorkersBoard {
  /** What narrows the next request to the chosen project and job. */
  query(): string;
  show(answer: Workers): void;
  /** There was no answer. */
  failed(): void;
  readonly current: Workers | null;
}

interface Place {
  /** In the header. */
  tools: HTMLElement;
  body: HTMLElement;
  isTrainer: boolean;
  look(): void;
}

const UNREAD = "Merro's workers couldn't be read just now. Corvane will try again.";
const APART = "Merro's data folder isn't connected to this Corvane server, so its workers can't be shown.";
const NONE =
  "No workers have worked on this server yet. Merro does each job itself; workers start only when a job hands work out to them, and their work shows here.";

/** Who works on the server now, and what comes next. */
export function createBoard({ tools, body, isTrainer, look }: Place): WorkersBoard {
  const pickers = createPickers(look);
  const time = h("span", { class: "monitor-time" });
  tools.append(pickers.project, pickers.job, time);
  // The answer last drawn, which may be one with an error, so its error is checked before it is
  // treated as good.
  let last: Workers | null = null;

  const timeOf = ({ generated_at = Date.now() / 1000 }: Workers): string => `Updated ${clock(generated_at)}`;

  /** A good view stays while the server has trouble, and says from when it is: in a line of its own, for all to see. */
  function stay(good: Workers): void {
    time.textContent = `${timeOf(good)} · checking again`;
    // Moves the time from the header to just above the body. Once it is stale it is already there,
    // so repeated calls don't move it again.
    if (!time.matches(".stale")) body.before(time);
    time.classList.add("stale");
  }

  function show(answer: Workers): void {
    if (answer.error && last && !last.error) {
      stay(last);
      return;
    }
    // Drawn before last is set: if drawing throws, the former answer is still the current one.
    const nodes = draw(answer);
    // An answer without a time gets the time it was drawn, so stay can later say how old the view
    // is.
    last = answer.generated_at ? answer : { ...answer, generated_at: Date.now() / 1000 };
    time.textContent = timeOf(last);
    // Appending an element that is already in the page moves it, so the time goes back to the
    // header.
    if (time.matches(".stale")) tools.append(time);
    time.classList.remove("stale");
    settle(body, nodes);
  }

  function draw(answer: Workers): HTMLElement[] {
    const { installed, configured, error, plan } = answer;
    if (!installed && !listOf(answer.helpers).length && !listOf(answer.merro).length && !plan) {
      pickers.clear();
      // Only an explicit false counts as not connected; a missing configured gives the other text.
      return [hint(configured === false ? APART : NONE)];
    }
    if (error) return [hint(UNREAD)];
    pickers.offer(answer);
    // True only when no job is picked and the answer lists two or more.
    const namesJobs = !pickers.chosen.job && listOf(answer.jobs).length > 1;
    const now = h("div", { class: "workers-crew" }, ...crew(answer, { namesJobs, isTrainer }));
    const next = h("div", { class: "workers-next" }, ...upNext(answer, namesJobs));
    return [h("div", { class: "workers-board" }, now, next), legend()];
  }

  return {
    query: pickers.query,
    show,
    failed() {
      // With nothing drawn yet the hint fills the body. If the last answer had an error, neither
      // branch runs and the body stays as it is.
      if (!last) settle(body, [hint(UNREAD)]);
      else if (!last.error) stay(last);
    },
    get current() {
      return last;
    },
  };
}
