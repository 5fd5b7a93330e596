/** The History window with a year's work: 5,000 versions, 50 of them on the way back past others. */
import "../src/page/styles/index.css";
import { CorvaneHistory } from "../src/editing";
import type { ProjectVersion } from "../src/editing/types";
import { median, race, tell } from "./shared/figures";
import { frameTime, quiet } from "./shared/frames";

const VERSIONS = 5000;
const REVERTS = 50;

const versions = Array.from({ length: VERSIONS }, (_, at): ProjectVersion => {
  const n = at + 1;
  const version = { n, at: new Date(2026, 0, 1, 0, n).toISOString(), summary: `Compared deed ${n} with its plan` };
  if (n % (VERSIONS / REVERTS) === 0) {
    return { ...version, kind: "revert", who: { by: "user" }, revert: { to: n - 90, set_aside: [n - 89, n - 1] } };
  }
  return n % 10 < 5 ? { ...version, who: { by: "user" } } : { ...version, kind: "turn", job: Math.floor(n / 10) };
});

function marks(): void {
  CorvaneHistory.group(versions);
  CorvaneHistory.revertMarks(versions);
}
const text = JSON.stringify(versions);
tell("Its blocks and marks", await race(marks, () => JSON.parse(text)), "JSON.parse", 3);

const history = CorvaneHistory.attach({
  async apiJSON(route) {
    const before = Number(new URLSearchParams(route.split("?")[1]).get("before") ?? VERSIONS + 1);
    const first = Math.max(1, before - 200);
    const page = versions.slice(first - 1, before - 1);
    return { head: VERSIONS, next: first > 1 ? first : null, versions: page } as never;
  },
  api: async () => Response.json({}),
  toast: (words) => console.log(words),
  project: () => ({ dir: "/howe", title: "Howe Farm" }),
  beforeRevert: async () => true,
  reverted: async () => {},
  openJobs() {},
});
const { el } = history.open()!;
const all = (selector: string) => [...el.querySelectorAll<HTMLElement>(selector)];
const shown = () => (history.state as { versions: unknown[] }).versions.length;
const press = (name: string) =>
  all("button")
    .find((one) => one.textContent === name)!
    .click();
await quiet(500);
const first = await steps();

/** One page more, drawn: the last ones must cost no more than the first. */
const pages: number[] = [];
while (shown() < VERSIONS) {
  const before = shown();
  const began = performance.now();
  press("Oldest");
  while (shown() === before) await quiet(0);
  await frameTime(() => {});
  pages.push(performance.now() - began);
}
tell("The last pages of 25", { ours: median(pages.slice(-5)), reference: median(pages.slice(0, 5)) }, "the first", 4);

const after = await steps();
tell("A step along the strip", { ours: after.scroll, reference: first.scroll }, "with 200 versions", 3);
tell("A job's turns opened or closed", { ours: after.toggle, reference: first.toggle }, "with 200", 6);

document.title = "done";

/** What the user does on the strip, in frames. */
async function steps() {
  const [scroll, toggle]: number[][] = [[], []];
  for (let step = 0; step < 25; step++) {
    scroll!.push(await frameTime(() => all(".hist-track")[0]!.scrollBy(step % 2 ? 300 : -300, 0)));
    toggle!.push(await frameTime(() => all("[data-block]").at(-1)!.click()));
  }
  return { scroll: median(scroll!), toggle: median(toggle!) };
}
