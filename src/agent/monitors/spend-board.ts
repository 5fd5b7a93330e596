import { h, listOf } from "../../base";
import { hint } from "./layout";
import { clock, day, duration } from "./times";

/** What a trainer's server answers about the agent's spending. Times are epoch seconds. */
interface Spend {
  /** False: the server knows no dollars, and the tokens are the agent's own count. */
  dollars?: boolean;
  notes?: string[];
  now?: Turn[];
  today?: Use & { since?: number };
  project?: Use & { turns?: number; unpriced?: number };
  jobs?: (Use & { title?: string; status?: string; turns?: number; this_project?: boolean })[];
  recent?: Turn[];
}

type Meter = "in" | "cached" | "written" | "out";

interface Use {
  usd?: number;
  tokens?: Partial<Record<Meter, number>>;
  requests?: number;
}

/** A reply, or a turn of an Auto job. */
interface Turn extends Use {
  kind?: string;
  label?: string;
  turn?: number;
  this_project?: boolean;
  started?: number;
  seconds?: number;
  ended?: string;
  /** Other work ran at the same time: its calls are counted here too. */
  shared?: boolean;
}

export function spend(answer: Spend): HTMLElement[] {
  const notes = listOf(answer.notes) as string[];
  const dollars = answer.dollars ? [] : ["Dollars aren't available on this server: the tokens are Merro's own count."];
  const others = jobsOf(answer).filter(({ this_project }) => !this_project);
  return [
    ...[...dollars, ...notes].map(hint),
    h("h3", { text: "Now" }),
    ...now(listOf(answer.now) as Turn[]),
    h("div", { class: "spend-tiles" }, ...tiles(answer)),
    ...(others.length
      ? [h("h3", { text: "Other Auto jobs" }), h("ul", { class: "monitor-rows" }, ...others.map(jobRow))]
      : []),
    h("h3", { text: "Last turns" }),
    ...lastTurns(listOf(answer.recent) as Turn[]),
  ];
}

const jobsOf = ({ jobs }: Spend) => listOf(jobs) as NonNullable<Spend["jobs"]>;

function now(turns: readonly Turn[]): HTMLElement[] {
  if (!turns.length) return [hint("Merro isn't working right now.")];
  return turns.map((turn) => {
    const { kind, label = "", turn: number, this_project, seconds, usd, tokens, requests, shared } = turn;
    const name =
      kind === "auto"
        ? `Auto: ${label}${number === undefined || number === null ? "" : ` · turn ${number}`}`
        : `${label}${this_project ? " · this project" : ""}`;
    const meters = [tokensOf(tokens), calls(requests), shared && "shared with work running at the same time"];
    return h(
      "div",
      { class: `spend-now ${kind === "auto" ? "auto" : "chat"}` },
      h("p", {}, h("i", { class: "spend-dot" }), h("b", { text: name }), h("span", { text: duration(seconds) })),
      h("p", { class: "spend-cost", text: cost(usd) }),
      hint(joined(meters)),
    );
  });
}

function tiles(answer: Spend): HTMLElement[] {
  const { today = {}, project, dollars } = answer;
  const job = jobsOf(answer).find(({ this_project }) => this_project);
  const since = today.since ? ` (since ${clock(today.since)})` : "";
  const unpriced = !!dollars && !!project?.unpriced && `${grouped(project.unpriced)} without dollars`;
  return [
    tile("Today", cost(today.usd), joined([calls(today.requests), tokensOf(today.tokens)]) + since),
    project
      ? tile("This project", cost(project.usd), joined([turnsOf(project.turns), tokensOf(project.tokens), unpriced]))
      : tile("This project", "—", "Open a project to see what it has cost."),
    job
      ? tile("This job (Auto)", cost(job.usd), joined([job.status, turnsOf(job.turns), tokensOf(job.tokens)]))
      : tile("This job (Auto)", "—", "No Auto job on this project."),
  ];
}

const tile = (label: string, value: string, under: string): HTMLElement =>
  h("div", {}, h("span", { text: label }), h("p", { class: "spend-cost", text: value }), hint(under));

const jobRow = ({ title = "", status, turns, tokens, usd }: ReturnType<typeof jobsOf>[number]): HTMLElement =>
  h(
    "li",
    { title: tokensOf(tokens) },
    h("div", {}, h("span", { text: title }), h("span", { class: "hint", text: joined([status, turnsOf(turns)]) })),
    h("b", { class: "monitor-figure", text: cost(usd) }),
  );

const SHARED = "Other work ran at the same time: its model calls are counted here too";
const SHARED_NOTE = "* Other work ran at the same time: its model calls are counted in this one too.";

function lastTurns(turns: readonly Turn[]): HTMLElement[] {
  if (!turns.length) return [hint("No turns yet.")];
  const head = ["When", "What", "Time", "Tokens", "Cost"].map((text) => h("th", { scope: "col", text }));
  const rows = turns.map((turn) => {
    const { started, kind, label = "", ended, seconds, tokens, usd, shared, this_project } = turn;
    const how = ended && ended !== "done" ? ` (${ended.replaceAll("_", " ")})` : "";
    const cells = [
      started ? when(started) : "",
      `${kind === "auto" ? "Auto: " : ""}${label}${how}`,
      seconds === undefined || seconds === null ? "" : duration(seconds),
      tokensOf(tokens),
      cost(usd) + (shared ? " *" : ""),
    ];
    const look = { class: this_project ? "here" : null, title: shared ? SHARED : null };
    return h("tr", look, ...cells.map((text) => h("td", { text })));
  });
  const table = h("table", {}, h("thead", {}, h("tr", {}, ...head)), h("tbody", {}, ...rows));
  return [
    h("div", { class: "spend-table" }, table),
    ...(turns.some(({ shared }) => shared) ? [hint(SHARED_NOTE)] : []),
  ];
}

/** Today's turns by their time alone. */
function when(at: number): string {
  const isToday = new Date(at * 1000).toDateString() === new Date().toDateString();
  return isToday ? clock(at) : `${day(at)} ${clock(at)}`;
}

/** The more, the less its cents say. */
function cost(usd?: number | null): string {
  if (usd === undefined || usd === null) return "—";
  const places = usd >= 100 ? 0 : usd >= 1 ? 2 : 4;
  return `$${usd.toFixed(places)}`;
}

function tokensOf(tokens: Use["tokens"]): string {
  const given = (["in", "cached", "written", "out"] as const).flatMap((meter) => {
    const count = tokens?.[meter];
    const isShown = count || (count === 0 && (meter === "in" || meter === "out"));
    return isShown ? [`${grouped(count)} ${meter}`] : [];
  });
  return given.join(" · ") || "no tokens yet";
}

const calls = (count?: number): string | false =>
  count !== undefined && count !== null && `${grouped(count)} model call${count === 1 ? "" : "s"}`;

const turnsOf = (count = 0): string => `${grouped(count)} turn${count === 1 ? "" : "s"}`;

const grouped = (count: number): string => count.toLocaleString();

const joined = (parts: readonly (string | false | undefined)[]): string => parts.filter(Boolean).join(" · ");
