import { h } from "../../base";
import { asToolbar, icon } from "../../frame";
import type { IconName } from "../../frame/types";
import { type ButtonName, STRIP } from "./rules";

/** The Browser window's elements, in their order on the screen. */
export type Elements = ReturnType<typeof layOut>;

export function layOut(el: HTMLElement, { onDevice }: { onDevice: boolean }) {
  const chip = h("span", { class: "web-chip", hidden: true });
  const popOut = h("button", {
    type: "button",
    class: "btn small web-pop",
    title: "Open the browser in a window of its own, for another monitor",
    text: "Pop Out",
  });
  const head = el.querySelector(".pane-head")!;
  head.querySelector(".pane-title")!.after(chip, h("span", { class: "web-filler" }), popOut);

  const tabs = h("div", { class: "web-tabs", role: "tablist", "aria-label": "Merro's browsers" });
  const tip = "Open a tab of your own (Merro isn't told about it)";
  const plus = picture("plus", "New tab", tip);
  asToolbar(tabs);

  const buttons = new Map<ButtonName, HTMLButtonElement>();
  for (const name of STRIP) buttons.set(name, button(...BUTTONS[name]));
  buttons.set("back", picture("left", "Back"));
  buttons.set("forward", picture("right", "Forward"));
  buttons.set("reload", picture("refresh", "Reload"));
  buttons.set("reopen", button("Open Again", "Open this page again in a browser of your own"));
  const of = (name: ButtonName) => buttons.get(name)!;

  const address = h("input", {
    class: "field web-url",
    "aria-label": "Address",
    spellcheck: "false",
    autocomplete: "off",
    autocapitalize: "off",
  });
  const zoomOut = picture("minus", "Zoom out");
  const scale = h("span", { class: "web-scale", text: "Fit" });
  const zoomIn = picture("plus", "Zoom in");
  const fit = button("Fit", "Fit the page to the window");
  const whole = button("100%", "The page at its own size");
  const zoom = h("div", { class: "web-zoom", role: "group", "aria-label": "Zoom" }, zoomOut, scale, zoomIn, fit, whole);
  const bar = h("form", { class: "web-bar" }, of("back"), of("forward"), of("reload"), address, of("reopen"), zoom);

  const img = h("img", { class: "web-picture", alt: "", draggable: "false" });
  const screen = h("div", { class: "web-screen", hidden: true });
  const frame = h("div", { class: "web-frame", hidden: true });
  const pointer = h("div", { class: "web-pointer", hidden: true }, h("span", { text: "Merro" }));
  const select = h("div", { class: "web-select", role: "listbox", "aria-label": "The page's list", hidden: true });
  const page = h("div", { class: "web-page", tabindex: 0, role: "application" });
  page.append(img, screen, frame, pointer, select);
  const own = h("div", { class: "web-own", hidden: true });
  const area = h("div", { class: "web-area", hidden: true }, page, own);

  const what = onDevice ? "The page opens in your own browser on this device, and Merro waits" : "Merro waits";
  const question = `Merro is working in this browser. Take over? ${what} until you hand it back.`;
  const take = button(
    "Take Over",
    onDevice ? "Open this page in your own browser on this device" : "Use the browser yourself",
  );
  take.classList.add("primary");
  const notNow = button("Not Now", "Leave it with Merro");
  const ask = h("div", { class: "web-ask", role: "alertdialog", "aria-label": "Take over?", hidden: true });
  ask.append(h("p", { text: question }), take, notNow);

  const demo = h("div", { class: "web-demo", role: "dialog", "aria-label": "Show Merro", hidden: true });
  const tray = h("div", { class: "web-tray", hidden: true });

  const whose = h("b");
  const happening = h("span", { class: "web-happening" });
  const goal = h("p", { class: "web-goal" });
  const words = h("div", { class: "web-words" }, h("p", {}, whose, happening), goal);
  const drives = h("div", { class: "web-switch", role: "group", "aria-label": "Who drives the browser" });
  drives.append(of("merro"), of("you"));
  const strip = h("div", { class: "web-strip", hidden: true }, h("span", { class: "web-dot" }), words);
  for (const name of STRIP) if (name !== "you") strip.append(name === "merro" ? drives : of(name));

  const empty = h("p", { class: "hint web-empty" });
  el.classList.add("web");
  for (const rest of [...el.children]) if (rest !== head) rest.remove();
  // The page is last, though it shows above: it takes every Tab, and whoever hands it back comes past the buttons first.
  el.append(h("div", { class: "web-strip-tabs" }, tabs, plus), bar, ask, demo, tray, strip, empty, area);

  return {
    el,
    chip,
    popOut,
    tabs,
    plus,
    buttons,
    bar,
    address,
    zoom,
    zoomOut,
    scale,
    zoomIn,
    fit,
    whole,
    area,
    page,
    img,
    screen,
    frame,
    pointer,
    select,
    own,
    ask,
    take,
    notNow,
    demo,
    tray,
    strip,
    whose,
    happening,
    goal,
    drives,
    empty,
  };
}

const BUTTONS: Record<(typeof STRIP)[number], [label: string, tip: string]> = {
  place: [
    "This Is The Place",
    "Save this page as where the records are: Merro uses it now and for every job here after this one",
  ],
  works: ["It Works Now", "The site opens here: Merro tries it again now"],
  deed: ["This Is The Deed", ""],
  show: [
    "Show Merro",
    "Show Merro how you search this registry, through to the deed: Merro watches, then learns to do it itself",
  ],
  record: ["Record Steps", ""],
  hand: ["Hand to Merro", "Give Merro's browser this site, signed in as you are here: you're asked first"],
  toDevice: [
    "Open on This Device",
    "Open this page in your own browser on this device, signed in as Merro's browser is: Merro waits until you hand it back",
  ],
  showIt: ["Show It", "Show the page you have in your own browser on this device"],
  merro: ["Merro", "Merro drives the browser (hand it back)"],
  you: ["You", "You drive the browser: Merro waits until you hand it back"],
  close: ["Close", "Close your tab"],
  demoStop: ["Stop", "Stop showing Merro: what you did is forgotten, and none of it goes to Merro"],
  closeTab: ["Close", "Close this tab"],
  stop: ["Stop", "Stop this browser (Merro is told it stopped)"],
};

export const button = (label: string, title?: string): HTMLButtonElement =>
  h("button", { type: "button", class: "btn small", title: title || null, text: label });

const picture = (name: IconName, label: string, title = label): HTMLButtonElement =>
  h("button", { type: "button", class: "icon-btn", title, "aria-label": label }, icon(name));
