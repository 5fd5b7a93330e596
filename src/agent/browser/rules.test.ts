import { expect, test } from "vitest";
import { buttonsFor, emptyWords, type Scene, wordsFor } from "./rules";
import type { BrowserSession, OwnTab } from "./types";

const NOTHING: Scene = {
  browser: null,
  tab: null,
  hasTab: false,
  isLinked: false,
  source: null,
  newTab: false,
  device: false,
  canTry: true,
  canShow: true,
  learned: null,
  isBusy: () => false,
};
const SOURCE = { job: "j", id: "s", name: "Pine" };
const URL = "https://deeds.pine.example/";
const browser = (state: string, more: Partial<BrowserSession> = {}): Partial<Scene> => ({
  browser: { id: "b1", state, url: URL, ...more },
});
const tab = (more: Partial<OwnTab> = {}): Partial<Scene> => ({
  device: true,
  tab: {
    id: "d-1",
    url: URL,
    recording: true,
    steps: 0,
    trail: [URL],
    link: "",
    name: "",
    source: null,
    setup: null,
    registry: "",
    canBack: true,
    ...more,
  },
});

/** The buttons shown, in the strip's order; those that can't be pressed in brackets, a switch's pressed side starred. */
function shown(scene: Partial<Scene>): string {
  const buttons = Object.entries(buttonsFor({ ...NOTHING, ...scene })).filter(([, { shown }]) => shown);
  const named = buttons.map(([name, { enabled, pressed }]) => {
    const marked = `${name}${pressed ? "*" : ""}`;
    return enabled ? marked : `(${marked})`;
  });
  return named.join(" ");
}

const GOES = "back forward reload";
const STILL = "(back) (forward) (reload)";
test.each<[string, Partial<Scene>, string]>([
  ["nothing in front", {}, STILL],
  ["Merro drives", browser("working"), `merro* you stop ${GOES}`],
  ["the owner drives", browser("yours", { yours: true }), `merro you* stop ${GOES}`],
  ["it needs the owner, who has it already", browser("needs_you", { yours: true }), `merro you* stop ${GOES}`],
  ["it waits its turn", browser("queued"), `(merro*) (you) stop ${GOES}`],
  ["the owner's own on the server", browser("yours", { yours: true, owner: true }), `close ${GOES}`],
  ["finished", browser("done"), `${STILL} reopen`],
  ["finished, without an address", browser("done", { url: "" }), STILL],
  ["finished, a new tab awaited", { ...browser("done"), newTab: true }, STILL],
  [
    "a site to show, in the owner's hands",
    browser("yours", { yours: true, setup: {} }),
    `place merro you* stop ${GOES}`,
  ],
  ["a site to show, in Merro's", browser("working", { setup: {} }), `merro* you stop ${GOES}`],
  ["for a source out of reach", { ...browser("working"), source: SOURCE }, `works merro* you stop ${GOES}`],
  ["needs the owner, desktop app", { ...browser("needs_you"), device: true }, `toDevice merro you* stop ${GOES}`],
  [
    "its page is on this device",
    { ...browser("needs_you"), device: true, hasTab: true },
    `showIt merro you* stop ${GOES}`,
  ],
  ["an own tab", tab(), "show record closeTab back (forward) reload"],
  ["an own tab that took a browser over", { ...tab(), isLinked: true }, "record hand closeTab back (forward) reload"],
  ["an own tab for a site to show", tab({ setup: {}, trail: [] }), "(place) record closeTab back (forward) reload"],
  ["an own tab for a source", tab({ source: SOURCE }), "works record closeTab back (forward) reload"],
  ["showing Merro a search", tab({ demo: { kind: "gis" } }), "deed demoStop closeTab back (forward) reload"],
])("the buttons when %s", (_, scene, buttons) => {
  const sorted = (list: string) => list.split(" ").sort().join(" ");
  expect(sorted(shown(scene))).toBe(sorted(buttons));
});

test.each<[Partial<Scene>, string, string]>([
  [browser("needs_you", { yours: true }), "Needs you", ""],
  [browser("yours", { yours: true, registry: "Pine", goal: "the plan" }), "Yours", "Pine: the plan"],
  [browser("done", { goal: "the plan" }), "", "the plan"],
  [tab({ source: SOURCE, status: 503 }), "Your browser", "Pine didn't open on this device either"],
  [tab({ failed: {} }), "Your browser", "This page didn't open."],
  [
    { ...tab(), learned: { learned: { state: "failed", why: "the page changed. " }, kind: "gis" } },
    "Your browser",
    "Merro couldn't repeat it: the page changed. Show Merro again?",
  ],
  [
    tab({ demo: { kind: "registry", file: { name: "6994.pdf", pages: 1 } } }),
    "Your browser",
    "You downloaded 6994.pdf (1 page). If it's the deed, press This Is The Deed.",
  ],
])("who has it, and what for: %j", (scene, chip, goal) => {
  const words = wordsFor({ ...NOTHING, ...scene });
  expect(words.chip).toBe(chip);
  expect(words.goal).toContain(goal);
});

test("a server without browsers says so, unless the owner has one of their own", () => {
  expect(emptyWords(NOTHING, false)).toBe("Merro's browser isn't set up on this server yet.");
  expect(emptyWords({ ...NOTHING, device: true }, false)).toContain("in your own browser on this device.");
});
