import "../../page/styles/index.css";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { ApiError } from "../../store/types";
import { deeds } from "../../workspace/deeds.fixture";
import type { HistoryWindow, ProjectVersion } from "../types";
import { CorvaneHistory } from ".";

const PAGE = 10;

/** A firm's server with versions of one project; what the window does beside asking it is noted in `steps`. */
let versions: ProjectVersion[];
let steps: string[];
let reverts: (() => Response | Promise<Response>)[];
let opened: (n: number) => unknown;
let saved: boolean;
let failures: number;
let closed: string | null;
let history: HistoryWindow;

beforeEach(() => {
  versions = Array.from({ length: 25 }, (_, at) => ({ n: at + 1, who: { by: "user" }, summary: `Save ${at + 1}` }));
  [steps, reverts, saved, failures, closed] = [[], [], true, 0, null];
  opened = () => ({ chain: deeds({ "D1 1950": [[]] }), documents: [{}], files: { map: { sha: "then" } } });
  const apiJSON = async (route: string) => {
    const [name, query] = route.split("?") as [string, string];
    const asked = new URLSearchParams(query);
    if (failures-- > 0) throw new ApiError("Corvane keeps trying.", { offline: true });
    if (name === "version") return opened(Number(asked.get("n")));
    const before = Number(asked.get("before") ?? versions.length + 1);
    const first = Math.max(1, before - PAGE);
    const page = versions.slice(first - 1, before - 1);
    return { head: versions.length, next: first > 1 ? first : null, versions: page };
  };
  history = CorvaneHistory.attach({
    apiJSON: apiJSON as never,
    async api(route, options) {
      steps.push(`${options?.method} ${route} ${JSON.stringify(options?.json)}`);
      return reverts.shift()!();
    },
    readOnly: () => closed,
    toast: (text, isError) => steps.push(isError ? `! ${text}` : text),
    project: () => ({ dir: "/howe", title: "Howe Farm" }),
    async beforeRevert() {
      steps.push("map saved");
      return saved;
    },
    reverted: async ({ version }) => steps.push(`read again ${JSON.stringify(version)}`),
    openJobs: () => steps.push(`jobs, history open: ${history.isOpen()}`),
  });
});
afterEach(() => history.close());

const press = (name: string) => page.getByRole("button", { name, exact: true }).last().click();
const card = (text: string) => page.getByRole("option").filter({ hasText: text });
const focused = () => document.querySelector("[role=option]:focus")?.textContent;

async function open(): Promise<void> {
  history.open();
  await expect.poll(focused).toContain(`Version ${versions.length}`);
}

async function makeCurrent(n: number): Promise<void> {
  await card(`Version ${n}`).click();
  await press("Make This Current");
  await press("Make This Current");
}

test("the keys go back through the years, and keep their place while older versions come in", async () => {
  for (const version of versions.slice(12, 18)) Object.assign(version, { who: {}, job: 7 }); // 13 to 18, over two pages
  await open();
  (card("Versions 16 to 18").element() as HTMLElement).click();
  await expect.element(card("Versions 13 to 18")).toBeVisible();
  expect(focused()).toMatch(/Versions 13 to 18.*Hide Turns/);
  await userEvent.keyboard("{ArrowRight}{ArrowRight}");
  expect(focused()).toContain("Version 14");
  await press("Oldest");
  await expect.element(page.getByText("25 of 25 versions.")).toBeVisible();
  await expect.poll(focused).toMatch(/Version 1$/);
  await press("Newest");
  expect(focused()).toContain("Current");
});

test("who goes on while the oldest versions are still on their way stays there", async () => {
  await open();
  failures = 1;
  await press("Oldest");
  await userEvent.keyboard("{ArrowRight}");
  await expect.element(card("Version 6")).toBeInTheDocument();
  expect(focused()).toContain("Version 17");
});

test("a drag moves the strip and opens nothing", async () => {
  await open();
  const track = document.querySelector<HTMLElement>("[role=listbox]")!;
  const before = track.scrollLeft;
  const at = (type: string, clientX: number) =>
    new PointerEvent(type, { clientX, pointerId: 1, button: 0, bubbles: true });
  vi.spyOn(track, "setPointerCapture").mockReturnValue();
  const drag = (by: number) => {
    const last = track.querySelector("[role=option]:last-child")!;
    last.dispatchEvent(at("pointerdown", 300));
    last.dispatchEvent(at("pointermove", 300 + by));
    last.dispatchEvent(at("pointerup", 300 + by));
    last.dispatchEvent(new MouseEvent("click", { bubbles: true }));
  };
  drag(50);
  expect([track.scrollLeft, history.state]).toEqual([before - 50, expect.objectContaining({ openN: null })]);
  await new Promise((turn) => setTimeout(turn));
  drag(4);
  expect(history.state).toMatchObject({ openN: 25 });
});

test("of two versions opened one after the other the second is shown, to look at only", async () => {
  const answer = opened(0);
  const waiting: ((answer: unknown) => void)[] = [];
  opened = () => new Promise((resolve) => waiting.push(resolve));
  versions[24]!.files = { map: { sha: "now" } };
  await open();
  await card("Version 23").click();
  await card("Version 24").click();
  waiting[0]!({ why: "This one came late." });
  waiting[1]!(answer);
  await expect.element(page.getByText("1 instrument · 1 lot · 1 document · the map as it was then")).toBeVisible();
  await expect.element(page.getByText("An old version, read only")).toBeVisible();
  await page.elementLocator(document.querySelector(".ct-dot")!).hover();
  await expect.element(page.getByText("1 document (1 page)", { exact: true })).toBeVisible(); // and no click opens it
  await card("Version 25").click();
  await expect.element(page.getByText("The current version")).toBeVisible();
  expect(page.getByRole("button", { name: "Make This Current" }).elements()).toEqual([]);
});

test("a version is made current after the map's last change is saved, and everything is read again before it is said", async () => {
  await open();
  reverts = [
    () => {
      versions.push({ n: 26, kind: "revert", revert: { to: 20, set_aside: [21, 25] } });
      return Response.json({ version: { n: 26 }, note: "The plan couldn't be put back." });
    },
  ];
  await makeCurrent(20);
  await expect.poll(focused).toContain("Went back to 20");
  await expect.element(card("Version 25")).toHaveTextContent("Set aside");
  expect(steps).toEqual([
    "map saved",
    'POST version/revert {"dir":"/howe","n":20,"based_on":25}',
    'read again {"n":26}',
    "! Version 20 is current again (saved as version 26). Everything after it is still in History. The plan couldn't be put back.",
  ]);
});

test("versions that the server couldn't be asked for come once it is reached, and View mode brings none back", async () => {
  failures = 1;
  await open();
  closed = "You're in View mode.";
  await card("Version 20").click();
  await press("Make This Current");
  await expect.poll(() => steps).toEqual(["! You're in View mode."]);
  expect(page.getByRole("dialog").elements()).toHaveLength(1);
});

test("nothing is brought back over an unsaved map, a working agent or somebody's newer save", async () => {
  await open();
  saved = false;
  await makeCurrent(20);
  await expect.poll(() => steps).toEqual(["map saved"]);

  [saved, steps] = [true, []];
  reverts = [
    () => {
      versions.push({ n: 26, summary: "Ben's save" });
      return Response.json({ reason: "behind" }, { status: 409 });
    },
    () => new Response("gone", { status: 409 }),
    () => Response.json({ reason: "busy" }, { status: 409 }),
  ];
  await makeCurrent(20);
  await expect.poll(focused).toContain("Ben's save");
  expect(steps.at(-1)).toMatch(/^! This project has newer versions/);
  expect(history.state).toMatchObject({ openN: null });

  await makeCurrent(20);
  await expect.poll(() => steps.at(-1)).toBe("! Couldn't go back to version 20: HTTP 409");
  await makeCurrent(20);
  await press("Open Jobs");
  await expect.poll(() => steps.at(-1)).toBe("jobs, history open: false");
  expect(steps.some((step) => step.startsWith("read again"))).toBe(false);
});
