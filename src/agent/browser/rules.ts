import { counted } from "../../base";
import { wordsOf } from "../kinds";
import { searchesOf } from "../searches";
import type { Learned } from "../sources/types";
import { learnedWords } from "../sources/words";
import { type Holder, holderOf, isLive, ownName, tabName } from "./sessions";
import type { BrowserSession, OwnTab, UnreachedSource } from "./types";

/** What stands in front, and what can be done here at all. Everything the window says and offers follows from it. */
export interface Scene {
  browser: BrowserSession | null;
  /** An own tab in front; the browser is then null. */
  tab: OwnTab | null;
  /** An own tab that took over the browser in front. */
  hasTab: boolean;
  /** The tab in front took over a browser that the owner holds. */
  isLinked: boolean;
  /** The browser in front was opened for a source that a job can't reach. */
  source: UnreachedSource | null;
  /** "+" was pressed: an address is awaited. */
  newTab: boolean;
  /** The owner has a browser of their own on this device. */
  device: boolean;
  canTry: boolean;
  canShow: boolean;
  learned: { learned: Learned | null; kind: string } | null;
  /** A button whose call runs. */
  isBusy(button: ButtonName): boolean;
}

/** The strip's buttons in their order, and the address bar's. */
export const STRIP = [
  "place",
  "works",
  "deed",
  "show",
  "record",
  "hand",
  "toDevice",
  "showIt",
  "merro",
  "you",
  "close",
  "demoStop",
  "closeTab",
  "stop",
] as const;
export type ButtonName = (typeof STRIP)[number] | "back" | "forward" | "reload" | "reopen";

export interface ButtonState {
  shown: boolean;
  enabled: boolean;
  words?: string;
  title?: string;
  pressed?: boolean;
  isMain?: boolean;
}

export function buttonsFor(scene: Scene): Record<ButtonName, ButtonState> {
  const { tab } = scene;
  const shown = tab ? (tab.demo ? showingMerro(tab, scene) : ownTab(tab, scene)) : agents(scene);
  const hidden: ButtonState = { shown: false, enabled: false };
  const all = Object.fromEntries([...STRIP, "reopen"].map((name) => [name, hidden]));
  return { ...all, ...shown } as Record<ButtonName, ButtonState>;
}

type Some = Partial<Record<ButtonName, ButtonState>>;

const on = (shown = true, more: Partial<ButtonState> = {}): ButtonState => ({ shown, enabled: true, ...more });

function agents({ browser, newTab, device, source, canTry, hasTab, isBusy }: Scene): Some {
  const url = browser?.url;
  const live = isLive(browser);
  const holder = holderOf(browser);
  const goes = { shown: true, enabled: live && !newTab };
  const shared = live && !browser.owner;
  const enabled = shared && browser.state !== "queued";
  return {
    back: goes,
    forward: goes,
    reload: goes,
    reopen: on(!!browser && !live && !!url && !newTab),
    place: on(live && !!browser.setup && !!browser.yours, { enabled: !!url && !isBusy("place") }),
    works: on(live && !!source && canTry, { enabled: !isBusy("works") }),
    toDevice: on(device && holder === "needs" && !hasTab),
    showIt: on(live && hasTab),
    merro: { shown: shared, enabled, pressed: holder === "merro" },
    you: { shown: shared, enabled, pressed: holder === "owner" || holder === "needs" },
    close: on(live && !!browser.owner),
    stop: on(shared),
  };
}

const WATCHED = "Record what you do here, for Merro to learn the site from (never a password or a payment)";
const FORGOTTEN = "Stop recording what you do here: what was recorded is forgotten, and none of it goes to Merro";

function ownTab(tab: OwnTab, { isLinked, canTry, canShow, learned, isBusy }: Scene): Some {
  const { recording, setup, source } = tab;
  return {
    ...goes(tab),
    place: on(!!setup, { enabled: !!tab.url && tab.trail.length > 0 && !isBusy("place") }),
    works: on(!!source && canTry, { enabled: !isBusy("works") }),
    show: on(/^https?:/i.test(tab.url) && !setup && !source && !isLinked && canShow, {
      isMain: learned?.learned?.state === "failed",
    }),
    record: on(true, {
      words: recording ? "Stop Recording" : "Record Steps",
      title: recording ? FORGOTTEN : WATCHED,
    }),
    hand: on(isLinked, { enabled: !isBusy("hand") }),
    closeTab: on(true, { enabled: !isBusy("closeTab") }),
  };
}

function showingMerro(tab: OwnTab, { isBusy }: Scene): Some {
  const { thing } = wordsOf(tab.demo?.kind);
  const { button } = searchesOf(tab.demo?.kind);
  return {
    ...goes(tab),
    deed: on(true, {
      enabled: !isBusy("deed"),
      words: button,
      title: `This page shows the ${thing} (or you downloaded it): Merro learns the search from what you did`,
    }),
    demoStop: on(),
    closeTab: on(true, { enabled: !isBusy("closeTab") }),
  };
}

const goes = ({ canBack, canForward }: OwnTab): Some => ({
  back: on(true, { enabled: !!canBack }),
  forward: on(true, { enabled: !!canForward }),
  reload: on(),
});

export interface Words {
  holder: Holder;
  /** Who drives, in the header. */
  chip: string;
  whose: string;
  happening: string;
  goal: string;
  isRecording: boolean;
}

export function wordsFor(scene: Scene): Words {
  const { browser, tab } = scene;
  if (tab) return tab.demo ? wordsShowing(tab) : wordsOfTab(tab, scene);
  const holder = holderOf(browser);
  const chip = { merro: "Merro", owner: "Yours", needs: "Needs you", "": "" }[holder];
  if (!browser) return { holder, chip, whose: "", happening: "", goal: "", isRecording: false };
  const { say = "", note, registry, goal = "" } = browser;
  const onDevice = isLive(browser) && scene.hasTab ? " You have this page in your own browser on this device." : "";
  return {
    holder,
    chip,
    isRecording: false,
    whose: `Merro's browser, on ${scene.device ? "Merro's" : "your Corvane"} server`,
    happening: `${say}${note ? ` — ${note}` : ""}${onDevice}`,
    goal: scene.source ? unreached(scene.source) : `${registry ? `${registry}: ` : ""}${goal}`,
  };
}

const unreached = ({ name }: UnreachedSource): string =>
  `Merro can't reach ${name}. If it opens here, press It Works Now, and Merro tries it again.`;

const YOURS = { holder: "owner", chip: "Your browser", whose: "Your own browser, on this device" } as const;

function wordsOfTab(tab: OwnTab, scene: Scene): Words {
  const full = tab.full ? "Merro has as many of your steps as one tab keeps" : "Not recording";
  const happening = tab.recording ? "Recording your steps for Merro" : full;
  return { ...YOURS, happening, goal: goalOfTab(tab, scene), isRecording: tab.recording };
}

function goalOfTab(tab: OwnTab, { isLinked, learned }: Scene): string {
  const isShut = !!tab.failed || (tab.status ?? 0) >= 500;
  if (tab.source && isShut) {
    return `${tab.source.name} didn't open on this device either, so the site itself may be down. Merro tries it again later.`;
  }
  if (tab.source) return unreached(tab.source);
  if (tab.setup) return "Go to where the records are, then press This Is The Place.";
  if (isLinked) return "Merro's browser waits while you have this page. When you're done, press Hand to Merro.";
  if (isShut) return "This page didn't open.";
  return learnedWords(learned?.learned, true, learned?.kind) || tab.title || "";
}

function wordsShowing(tab: OwnTab): Words {
  const { thing } = wordsOf(tab.demo?.kind);
  const { button, facts } = searchesOf(tab.demo?.kind);
  const file = tab.demo?.file;
  const pages = file?.pages ? ` (${counted(file.pages, "page")})` : "";
  const search = facts
    ? `Search as you normally would, through to the ${thing}. Then press ${button}: Corvane reads what the page shows.`
    : `Search as you normally would, through to the ${thing}'s pages. Then press ${button}.`;
  return {
    ...YOURS,
    happening: `Showing Merro: ${tab.site || "this site"}`,
    goal: file ? `You downloaded ${file.name}${pages}. If it's the ${thing}, press ${button}.` : search,
    isRecording: tab.recording,
  };
}

/** What the window says with no browser in front. */
export function emptyWords({ newTab, device }: Scene, isAvailable: boolean): string {
  if (!isAvailable && !device) return "Merro's browser isn't set up on this server yet.";
  if (newTab) {
    const where = device ? "your own browser, on this device" : "Merro's browser, on your Corvane server";
    return `Type the address of the page you want, above, and press Enter. It opens in ${where}.`;
  }
  return `Merro hasn't used its browser yet. When it opens a registry or tax map site its own tools can't use, you can watch it here, and take over for a robot check or a sign-in. Press + to open a page yourself${device ? ", in your own browser on this device" : ""}.`;
}

/** A tab's tool tip. */
export function tipOf(browser: BrowserSession): string {
  const registry = browser.registry && browser.title ? ` (${browser.registry})` : "";
  return `${tabName(browser)}${registry}: ${browser.say ?? ""}`;
}

export const tipOfOwn = (tab: OwnTab): string =>
  `${ownName(tab)}: your own browser, on this device${tab.recording ? ". Recording your steps for Merro." : ""}`;
