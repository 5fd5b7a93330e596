import type { ShellAnswer, ShellRequest } from "../../base/types";
import { parsedUrl } from "./addresses";
import { sourceId } from "./ids";
import { MAX_STEPS } from "./limits";
import { said } from "./said";
import { leaving } from "./secrets";
import type { RecordedStep, Tab } from "./types";

const MOST_LESSONS = 5;

/** The owner's steps on one site, from one visit on. */
export interface Run {
  host: string;
  url: string;
  title: string;
  steps: RecordedStep[];
}

/** What there is to learn of a tab's steps: the last runs in which something was done, not only looked at. */
function lessonsOf(steps: readonly RecordedStep[]): Run[] {
  const runs: Run[] = [];
  for (const step of steps) {
    const { kind, url = "", title = "" } = step;
    const host = kind === "visit" ? (parsedUrl(url)?.hostname ?? "") : null;
    if (host !== null && host !== runs.at(-1)?.host) runs.push({ host, url, title, steps: [] });
    runs.at(-1)?.steps.push(step);
  }
  return runs.filter((run) => run.host && run.steps.some(({ kind }) => kind !== "visit")).slice(-MOST_LESSONS);
}

export interface Taught {
  /** The steps of the lessons taken. */
  sent: number;
  /** The host of each. */
  sites: string[];
  error?: string;
  say?: string;
}

/** Sends a tab's steps to the agent, a lesson for each site, and forgets them when all were taken. */
export async function teach(
  tab: Tab | undefined,
  source: string,
  request: (request: ShellRequest) => Promise<ShellAnswer>,
  tell: (tab: Tab) => void,
): Promise<Taught> {
  const taught: Taught = { sent: 0, sites: [] };
  if (!tab || tab.demo) return taught;

  const registry = sourceId(source);
  const { address, title, step } = leaving(tab);
  for (const run of lessonsOf(tab.steps)) {
    const steps = run.steps.slice(0, MAX_STEPS).map(step);
    const lesson = { url: address(run.url), title: title(run.title), steps, ...(registry && { registry }) };
    const path = "api/registry/lesson";
    const answer = await request({ method: "POST", path, json: JSON.stringify(lesson) });
    if (answer.status !== 201) {
      const say = answer.say || said(answer) || "Merro couldn't take what you did there just now.";
      return { error: answer.error || "refused", say, ...taught };
    }
    taught.sent += lesson.steps.length;
    taught.sites.push(run.host);
  }
  if (tab.demo) return taught; // begun meanwhile: the steps are its own now
  tab.steps = [];
  tell(tab);
  return taught;
}
