import { h } from "../../base";
import { CorvaneRealms } from "../../frame";
import type { ApiError } from "../../store/types";
import { settle } from "../monitors/layout";
import { busyKey, createCore, quietly, why } from "./core";
import { createTray } from "./downloads";
import { createDropDown } from "./drop-down";
import { layOut as layOutWindow } from "./elements";
import { createInputs, type Input } from "./inputs";
import { listenToKeys } from "./keyboard";
import { createPicture } from "./live";
import { listenToMouse } from "./mouse";
import { createOwnTabs } from "./own-tabs";
import { type ButtonName, buttonsFor, emptyWords, type Scene, tipOf, tipOfOwn, wordsFor } from "./rules";
import { createScreen } from "./screen";
import { firstOf, isLive, isOwn, needOf, ownName, tabName } from "./sessions";
import { createShow } from "./show";
import type { BrowserSession, MerroBrowserDeps, UnreachedSource } from "./types";
import { createView } from "./view";
import type { Zoom } from "./zoom";

const POLL_OPEN = 1500;
const POLL_SHUT = 6000;
const NUDGE_MS = 300;

/** The Browser window, whole. The first look is its caller's. */
export function createWindow(deps: MerroBrowserDeps) {
  const { device, apiJSON } = deps;
  const ui = layOutWindow(deps.el, { onDevice: !!device });
  const core = createCore(deps, ui, { render, look, choose });
  const { state } = core;
  const told = new Set<string>();
  let isBusy = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const view = createView(
    core,
    () => screen.isOn(),
    (w, h) => inputs.send({ kind: "resize", w, h }),
  );
  const screen = createScreen(core, view.layOut);
  const picture = createPicture(core, view.layOut);
  const inputs = createInputs(core, askTake);
  const own = createOwnTabs(core);
  const demo = createShow(core, own);
  const fillTray = createTray(core);
  view.onPlace(createDropDown(core, inputs, screen.isOn));
  listenToMouse(core, inputs, screen.isOn, askTake);
  listenToKeys(core, inputs, screen.isOn, askTake);

  // The list of browsers

  async function look(): Promise<void> {
    clearTimeout(timer);
    if (isBusy || state.tooOld) return;
    isBusy = true;
    let isGone = false;
    try {
      take(await apiJSON("browser"));
    } catch (error) {
      const { status, update } = error as ApiError;
      isGone = status === 404;
      if (status === 426 || update) state.tooOld = true;
      if (isGone) Object.assign(state, { available: false, list: [] });
      if (isGone || state.tooOld) rest();
      if (isGone) render();
      // Of any other failure nothing is said: the next look may do better.
    } finally {
      isBusy = false;
    }
    if (isGone || state.tooOld) return;
    timer = setTimeout(look, core.isShowing() && state.list.length ? POLL_OPEN : POLL_SHUT);
  }

  function take(answer: { available?: boolean; sessions?: BrowserSession[] } | null): void {
    state.available = answer?.available !== false;
    state.list = answer?.sessions ?? [];
    if (!isOwn(state.cur) && !core.front()) bring(firstOf(state.list));
    for (const browser of state.list) announce(browser);
    own.followTaking();
    render();
    const front = core.front();
    if (!front || !core.isShowing()) rest();
    else if (isLive(front)) picture.start(front.id);
    else {
      picture.stop();
      void picture.lastOf(front);
    }
  }

  /** Once, each time it comes to need its owner. */
  function announce(browser: BrowserSession): void {
    if (browser.state !== "needs_you") {
      told.delete(browser.id);
      return;
    }
    if (told.has(browser.id)) return;
    told.add(browser.id);
    bring(browser.id);
    if (!core.isShowing()) deps.open();
    core.say(`Merro needs you in its browser: ${needOf(browser)}. Do it there, then switch it back to Merro.`);
  }

  function bring(id: string): void {
    if (state.cur === id) return;
    picture.stop();
    Object.assign(state, { cur: id, shown: "" });
    ui.img.removeAttribute("src");
  }

  /** Nothing is shown, so nothing is asked for. */
  function rest(): void {
    picture.stop();
    screen.drop();
  }

  function nudge(): void {
    if (isBusy) return;
    clearTimeout(timer);
    timer = setTimeout(look, NUDGE_MS);
  }

  function choose(id: string, focus = false): void {
    state.newTab = false;
    bring(id);
    ui.ask.hidden = true;
    render();
    own.place(focus);
    void look();
  }

  // What the window shows

  function scene(): Scene {
    const browser = core.front();
    const tab = core.frontTab();
    return {
      ...{ browser, tab, newTab: state.newTab, device: !!device },
      hasTab: !!browser && !!own.linkedTo(browser.id),
      isLinked: !!tab && own.isLinked(tab),
      source: (browser && state.sources.get(browser.id)) ?? null,
      canTry: !!deps.worksNow,
      canShow: !!device?.demo,
      learned: tab ? demo.learnedOf(tab.site ?? "") : null,
      isBusy: (button) => state.busy.has(busyKey(button, state.cur)),
    };
  }

  function render(): void {
    const now = scene();
    const { browser, tab, newTab } = now;
    const words = wordsFor(now);
    drawTabs();
    ui.el.dataset.holder = words.holder;
    ui.chip.hidden = !words.chip;
    ui.chip.textContent = words.chip;
    drawButtons(now);
    if (tab || words.holder !== "merro") ui.ask.hidden = true;
    drawAddress(now);

    const isEmpty = !browser && !tab;
    ui.strip.hidden = isEmpty;
    ui.empty.hidden = !isEmpty;
    ui.empty.textContent = isEmpty ? emptyWords(now, state.available) : "";
    ui.whose.textContent = words.whose;
    ui.happening.textContent = words.happening;
    ui.happening.classList.toggle("recording", words.isRecording);
    ui.goal.textContent = ui.goal.title = words.goal;

    ui.page.hidden = !!tab;
    ui.own.hidden = !tab;
    if (tab) {
      const name = tab.loading ? `Opening ${tab.site || "the page"}…` : tab.title || tab.site || "";
      ui.own.textContent = name;
    }
    screen.sync();
    const onScreen = screen.isOn();
    for (const part of [ui.zoomOut, ui.scale, ui.zoomIn]) part.hidden = onScreen;
    ui.area.hidden = !tab && !(browser && (state.shown || onScreen));
    fillTray();
    demo.sync();
    view.fill();
    view.layOut();
    if (!newTab || !isEmpty) own.place();
  }

  function drawTabs(): void {
    const tabs = [
      ...state.list.map((one) => tabOf(one.id, tabName(one), tipOf(one), isLive(one) ? one.state : "finished")),
      ...[...state.tabs.values()].map((one) =>
        tabOf(one.id, ownName(one), tipOfOwn(one), one.recording ? "own recording" : "own"),
      ),
    ];
    settle(ui.tabs, tabs);
    ui.tabs.hidden = !tabs.length;
  }

  const tabOf = (id: string, name: string, title: string, state: string) =>
    h(
      "button",
      {
        ...{ type: "button", role: "tab", class: `web-tab ${state}`, "data-id": id, title },
        "aria-selected": String(id === core.state.cur),
      },
      h("span", { text: name }),
    );

  function drawButtons(now: Scene): void {
    for (const [name, { shown, enabled, ...more }] of Object.entries(buttonsFor(now))) {
      const button = ui.buttons.get(name as ButtonName)!;
      button.hidden = !shown;
      button.disabled = !enabled;
      if (more.words) button.textContent = more.words;
      if (more.title) button.title = more.title;
      if (more.pressed !== undefined) button.setAttribute("aria-pressed", String(more.pressed));
      if (name === "show") button.classList.toggle("primary", !!more.isMain);
    }
    ui.drives.hidden = ui.buttons.get("merro")!.hidden;
  }

  function drawAddress({ browser, tab, newTab }: Scene): void {
    ui.bar.hidden = !browser && !tab && !newTab;
    ui.zoom.hidden = !browser || newTab;
    ui.address.placeholder = newTab ? "Type an address to open a tab of your own, then press Enter" : "Address";
    // What the owner types is never overwritten.
    const isTypedIn = ui.address.ownerDocument.activeElement === ui.address;
    if (!newTab && !isTypedIn) ui.address.value = (tab ?? browser)?.url ?? "";
  }

  function askTake(): void {
    if (!ui.ask.hidden) return;
    ui.ask.hidden = false;
    ui.take.focus();
  }

  // What the owner does

  async function openOwn(url: string, fromThis: boolean): Promise<void> {
    const from = fromThis ? core.front() : null;
    const address = url.trim();
    if (device) {
      const purpose = from ? { name: tabName(from), registry: from.registry_id } : {};
      await own.open(/^https?:/i.test(address) ? address : `https://${address}`, purpose);
      return;
    }
    try {
      const json = { url: address, ...(from && { from: from.id }) };
      const opened: BrowserSession = await apiJSON("browser/open", { method: "POST", json });
      state.list = [opened, ...state.list.filter(({ id }) => id !== opened.id)];
      choose(opened.id);
    } catch (error) {
      core.say(why(error, "Corvane couldn't open that page."), true);
    }
  }

  function enter(): void {
    const text = ui.address.value;
    const tab = state.newTab ? null : core.frontTab();
    if (tab) quietly(device?.go?.(tab.id, "go", text));
    else if (state.newTab || !isLive(core.front())) void openOwn(text, !state.newTab);
    else if (inputs.drive({ kind: "go", text })) ui.page.focus({ preventScroll: true });
  }

  function go(kind: "back" | "forward" | "reload"): void {
    const tab = core.frontTab();
    if (tab) quietly(device?.go?.(tab.id, kind));
    else inputs.drive({ kind } as Input);
  }

  function takeBrowser(): void {
    const browser = core.front();
    if (!browser) return;
    if (device) void own.take(browser);
    else void core.post("take");
  }

  /** Saves the page in front as where a site's records are. */
  async function placeHere(): Promise<void> {
    const tab = core.frontTab();
    if (tab) return own.savePlace(tab);
    const { id, setup } = core.front() ?? {};
    if (!id || !setup) return;
    await core.during("place", async () => {
      try {
        const { browser, registry } = await apiJSON("browser/place", { method: "POST", json: { id } });
        if (browser?.id) core.update(browser);
        own.placed(registry, setup);
      } catch (error) {
        core.say(why(error, "Corvane couldn't save this page."), true);
      }
    });
  }

  async function worksNow(): Promise<void> {
    const tab = core.frontTab();
    const id = state.cur;
    const source = tab ? tab.source : state.sources.get(id);
    if (!source || !deps.worksNow) return;
    await core.during("works", async () => {
      if (!(await deps.worksNow!(source))) return; // it has said why
      const now = state.tabs.get(id);
      if (now) now.source = null;
      else state.sources.delete(id);
    });
  }

  function setZoom(zoom: Zoom): void {
    state.zoom = zoom;
    view.fill();
    screen.sync();
    view.layOut();
  }

  const onTab = (run: (id: string) => void) => () => {
    const tab = core.frontTab();
    if (tab) run(tab.id);
  };

  const presses: Record<ButtonName, () => unknown> = {
    place: placeHere,
    works: worksNow,
    deed: onTab((id) => demo.deedHere(id)),
    show: onTab((id) => demo.ask(id)),
    record: onTab((id) => quietly(device?.record?.(id, !state.tabs.get(id)?.recording))),
    hand: onTab((id) => own.handOver(id)),
    toDevice: takeBrowser,
    showIt: () => {
      const tab = own.linkedTo(state.cur);
      if (tab) choose(tab.id, true);
    },
    merro: () => core.front()?.yours && core.post("give"),
    you: () => !core.front()?.yours && takeBrowser(),
    close: () => core.post("give"),
    demoStop: onTab((id) => quietly(device?.demoStop?.(id))),
    closeTab: onTab((id) => own.close(id)),
    stop: () => core.post("stop"),
    back: () => go("back"),
    forward: () => go("forward"),
    reload: () => go("reload"),
    reopen: () => openOwn(ui.address.value, true),
  };
  for (const [name, press] of Object.entries(presses)) {
    ui.buttons.get(name as ButtonName)!.addEventListener("click", () => void press());
  }

  ui.tabs.addEventListener("click", (event) => {
    const { id } = (event.target as Element).closest<HTMLElement>("[data-id]")?.dataset ?? {};
    if (id && (id !== state.cur || state.newTab)) choose(id, isOwn(id));
  });
  ui.plus.addEventListener("click", () => {
    state.newTab = true;
    render();
    ui.address.value = "";
    ui.address.focus();
  });
  ui.bar.addEventListener("submit", (event) => {
    event.preventDefault();
    enter();
  });
  ui.take.addEventListener("click", () => {
    ui.ask.hidden = true;
    takeBrowser();
  });
  ui.notNow.addEventListener("click", () => {
    ui.ask.hidden = true;
    ui.page.focus({ preventScroll: true });
  });
  ui.zoomOut.addEventListener("click", () => setZoom(view.zoomBy(-1)));
  ui.zoomIn.addEventListener("click", () => setZoom(view.zoomBy(1)));
  ui.fit.addEventListener("click", () => setZoom("fit"));
  ui.whole.addEventListener("click", () => setZoom(1));
  ui.popOut.hidden = !deps.popOut;
  ui.popOut.addEventListener("click", () => deps.popOut?.());

  new ResizeObserver(() => {
    view.layOut();
    view.fill();
    own.place();
  }).observe(ui.area);
  CorvaneRealms.on("visibilitychange", () => {
    if (core.isShowing()) void look();
    else rest();
  });
  render();

  return {
    ...{ core, look, nudge, own, demo },
    get live() {
      return picture.live;
    },
    get screen() {
      return screen.id;
    },
    show(id: string): void {
      if (!state.list.some((one) => one.id === id)) {
        state.list = [{ id, state: "queued", say: "", title: "" }, ...state.list];
      }
      choose(id);
    },
    forSource(id: string, source: UnreachedSource): void {
      state.sources.set(id, source);
      render();
    },
  };
}

export type Whole = ReturnType<typeof createWindow>;
