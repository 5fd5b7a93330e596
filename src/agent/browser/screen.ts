import type RFB from "@novnc/novnc";
import { copyText } from "../../frame";
import { CorvaneApiLevel, ServerApi } from "../../store";
import type { Core } from "./core";
import { loadScreenClient } from "./screen-client";
import { isUsable } from "./sessions";

const AGAIN_MS = 1500;
const QUALITY = 8;

/** The screen of a browser that has one, in place of its picture. */
export function createScreen(core: Core, layOut: () => void) {
  const { deps, state, ui } = core;
  /** Shown by their picture as long as this page lives. */
  const without = new Set<string>();
  /** Those whose screen was reached once: it is tried again for as long as it is wanted. */
  const reached = new Set<string>();
  /** The one whose screen went away. Its picture stands in until it is back. */
  let lost = "";
  let wanted = "";
  let client: RFB | null = null;
  let again: ReturnType<typeof setTimeout> | undefined;
  const sizes = new ResizeObserver(layOut);

  function screenInFront(): string {
    const browser = core.front();
    const has = !deps.noScreen && isUsable(browser) && browser.view === "screen" && !without.has(browser.id);
    return has ? browser.id : "";
  }

  function sync(): void {
    const id = core.isShowing() ? screenInFront() : "";
    const isAway = !!id && id === lost;
    ui.screen.hidden = !id;
    ui.screen.classList.toggle("away", isAway);
    ui.img.hidden = !!id && !isAway;
    if (id !== wanted && !(isAway && again)) {
      drop();
      if (id) void connect(id);
    }
    if (!client) return;
    const isWatched = !core.front()?.yours;
    if (client.viewOnly !== isWatched) client.viewOnly = isWatched;
    const isFit = state.zoom === "fit";
    if (client.scaleViewport !== isFit) client.scaleViewport = isFit;
    handKeys();
  }

  /** Only its client can type on the screen, so the page's focus is passed on to it. */
  function handKeys(): void {
    const isFocused = ui.page.ownerDocument.activeElement === ui.page;
    if (client && isFocused && isOn() && core.front()?.yours) client.focus({ preventScroll: true });
  }
  ui.page.addEventListener("focus", handKeys);

  /** The browser in front is shown by its screen. */
  const isOn = () => !ui.screen.hidden && !!screenInFront() && screenInFront() !== lost;

  /** This browser is shown by its picture from now on. */
  function giveUp(id: string): void {
    without.add(id);
    if (wanted === id) wanted = "";
    core.render();
    void core.look();
  }

  async function connect(id: string): Promise<void> {
    wanted = id;
    // A screen takes a browser over, which the server refuses a copy too old for it.
    const made = ServerApi.level.old || !loadScreenClient ? null : await loadScreenClient().catch(() => null);
    if (wanted !== id || client) return;
    if (!made) {
      // Not within the drawing that asked for it.
      queueMicrotask(() => giveUp(id));
      return;
    }
    try {
      client = new made.default(ui.screen, addressOf(id), { shared: true });
    } catch {
      giveUp(id);
      return;
    }
    Object.assign(client, {
      viewOnly: !core.front()?.yours,
      scaleViewport: state.zoom === "fit",
      resizeSession: false,
      focusOnClick: true,
      background: "transparent",
      qualityLevel: QUALITY,
    });
    listen(client, id);
  }

  function listen(mine: RFB, id: string): void {
    const on = (type: string, then: (event: Event) => void) =>
      mine.addEventListener(type, (event) => {
        if (client === mine) then(event);
      });
    on("connect", () => {
      reached.add(id);
      lost = "";
      const canvas = ui.screen.querySelector("canvas");
      if (canvas) sizes.observe(canvas);
      core.render();
      layOut();
    });
    on("disconnect", () => {
      forget();
      if (!reached.has(id)) {
        giveUp(id);
        return;
      }
      lost = id;
      again = setTimeout(() => {
        again = undefined;
        core.render();
      }, AGAIN_MS);
      core.render();
    });
    on("clipboard", async (event) => {
      const { text } = (event as CustomEvent<{ text: string }>).detail;
      if (core.front()?.yours && (await copyText(text))) core.say("Copied from Merro's browser.");
    });
  }

  function forget(): void {
    client = null;
    wanted = "";
    sizes.disconnect();
    const hadFocus = ui.screen.contains(ui.screen.ownerDocument.activeElement);
    ui.screen.replaceChildren();
    if (hadFocus) ui.page.focus({ preventScroll: true });
    ui.frame.hidden = true;
  }

  function drop(): void {
    clearTimeout(again);
    again = undefined;
    const before = client;
    forget();
    before?.disconnect();
  }

  return {
    sync,
    drop,
    isOn,
    get id() {
      return wanted;
    },
  };
}

export type Screen = ReturnType<typeof createScreen>;

/** No header goes with a WebSocket, so this copy's level stands in the address. */
function addressOf(id: string): string {
  const { API } = CorvaneApiLevel ?? {};
  const level = Number.isInteger(API) ? `&api=${API}` : "";
  const address = new URL(`api/browser/screen?id=${encodeURIComponent(id)}${level}`, document.baseURI);
  address.protocol = address.protocol === "https:" ? "wss:" : "ws:";
  return address.href;
}
