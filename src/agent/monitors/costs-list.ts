import { counted, h, isRecord, listOf } from "../../base";
import { hint } from "./layout";
import { day } from "./times";

/** What the server answers. Times are epoch seconds. */
interface Costs {
  /** False: the agent doesn't work here yet. */
  available?: boolean;
  /** "cost" on the test server, which alone shows dollars. */
  mode?: string;
  updated?: number;
  period?: { jobs?: number; since?: number };
  jobs?: CostsJob[];
}

interface CostsJob {
  title?: string;
  kind?: string;
  started?: number;
  status?: string;
  running?: boolean;
  charged?: boolean;
  usd?: number;
}

const STATUS = new Map([
  ["waiting", "Waiting for you"],
  ["idle", "Paused"],
  ["stopped", "Stopped"],
  ["failed", "Didn't finish"],
  ["error", "Didn't finish"],
  ["cut_off", "Didn't finish"],
  ["working", "Working"],
]);

/** What each of the agent's jobs has cost. On a customer's server no line holds a figure in dollars. */
export function costs(answer: Costs): HTMLElement[] {
  if (answer.available === false) return [hint("Costs show here once Merro is working on this server.")];
  const isExact = answer.mode === "cost";
  const jobs = listOf(answer.jobs).filter(isRecord) as CostsJob[];
  const [summary, note] = isExact ? rawCost(answer) : paidByCredits(answer);
  return [
    h("p", { class: "monitor-lead", text: summary }),
    hint(note),
    jobs.length
      ? h("ul", { class: "monitor-rows" }, ...jobs.map((job) => row(job, isExact)))
      : hint("No jobs yet. Each job Merro does shows here."),
  ];
}

const rawCost = ({ updated }: Costs): [string, string] => [
  "What each job cost to run on this server.",
  `This is the test server: it shows raw cost. Customers see their own price instead.${updated ? ` Updated ${ago(updated)}.` : ""}`,
];

function paidByCredits({ period, updated }: Costs): [string, string] {
  const { jobs, since } = period ?? {};
  return [
    jobs === undefined || jobs === null
      ? "Each job is paid from your firm's credits."
      : `${counted(jobs, "job")}${since ? ` since ${day(since)}` : ""}, paid from your firm's credits.`,
    `Jobs update about every 10 minutes${updated ? `; last updated ${ago(updated)}` : ""}.`,
  ];
}

function row(job: CostsJob, isExact: boolean): HTMLElement {
  const { title, kind, started, status = "", running, charged } = job;
  const isAuto = kind === "auto";
  const line = [isAuto && "Auto", started ? dayAndTime(started) : "", STATUS.get(status) ?? "Done"];
  const look = running ? " running" : charged === false ? " free" : "";
  return h(
    "li",
    {},
    h(
      "div",
      {},
      h("span", { text: title || (isAuto ? "Auto job" : "Chat with Merro") }),
      h("span", { class: "hint", text: line.filter((part) => part !== false).join(" · ") }),
    ),
    h("b", { class: `monitor-figure${look}`, text: amount(job, isExact) }),
  );
}

/** A running job is never called free: that is settled at its end. */
function amount({ running, charged, usd }: CostsJob, isExact: boolean): string {
  const cost = isExact && typeof usd === "number" ? dollars(usd) : null;
  if (running) return cost ? `${cost} so far` : "Working…";
  if (charged === false) return "Not charged";
  return cost ?? (isExact ? "Pricing…" : "Charged");
}

/** A cent and less is told apart too. */
function dollars(usd: number): string {
  const places = usd <= 0 || usd >= 1 ? 2 : usd < 0.01 ? 4 : 3;
  return `$${usd.toFixed(places)}`;
}

const dayAndTime = (at: number): string =>
  `${day(at)}, ${new Date(at * 1000).toLocaleTimeString([], { hour: "numeric", minute: "2-digit" })}`;

function ago(at: number): string {
  const passed = Date.now() / 1000 - at;
  const minutes = Math.round(passed / 60);
  if (minutes < 1) return "just now";
  const [count, unit] = minutes < 60 ? [minutes, "minute"] : [Math.round(passed / 3600), "hour"];
  return `${count} ${unit}${count === 1 ? "" : "s"} ago`;
}
