import { h } from "../../base";
import { icon as drawn } from "../icons";
import { newId } from "../ids";
import { neighbour } from "../toolbar";
import { type DialogHandle, open } from "./dialog";
import { cls, icon } from "./pieces";

export interface Section {
  id: string;
  label: string;
  /** The data of a path on a 24 by 24 square. */
  icon?: string;
}

export interface SectionedOptions {
  title: string;
  sections: readonly Section[];
  show(id: string, w: SectionedWindow): void;
  find?(query: string, w: SectionedWindow): void;
  onSection?(id: string): void;
  onClose?(value: unknown): void;
  start?: string;
  cls?: string;
  alias?: string;
  /** The search box's words. */
  search?: string;
  /** Keep a status line under the content. */
  status?: boolean;
}

export interface SectionedWindow {
  d: DialogHandle;
  body: HTMLElement;
  side: HTMLElement;
  main: HTMLElement;
  content: HTMLElement;
  input: HTMLInputElement;
  nav: HTMLElement;
  /** At the foot of the sidebar; hidden while empty. */
  foot: HTMLElement;
  head(title: string, text?: string): void;
  show(id?: string): void;
  section(): string | undefined;
  query(): string;
  mark(id?: string | null): void;
  /** What a search found, for screen readers. */
  found(text: string): void;
  badge(id: string, text?: string | number | null): void;
  clearSearch(): void;
}

/** A dialog with a sidebar of sections and a search. It shows nothing until the caller calls `show`. */
export function sectioned(options: SectionedOptions): SectionedWindow {
  const { title, alias, search = "Search" } = options;
  const sections = [...options.sections];
  let current = sections.find(({ id }) => id === options.start) ?? sections[0];
  let query = "";

  const input = h("input", { type: "search", placeholder: search, "aria-label": search, autocomplete: "off" });
  input.spellcheck = false;
  const nav = h("div", { class: cls("nav", alias), role: "group", "aria-label": `${title} sections` });
  const buttons = new Map(sections.map((section) => [section.id, buttonOf(section, alias)]));
  nav.append(...buttons.values());
  const foot = h("div", { class: "ui-side-foot" });
  const side = h(
    "div",
    { class: cls("side", alias) },
    h("label", { class: cls("search", alias) }, drawn("search"), input),
    nav,
    foot,
  );

  const headingId = `${newId("sec")}-t`;
  const heading = h("h3", { id: headingId, class: alias ? `ui-page-title ${alias}-title` : "ui-page-title" });
  const intro = h("p", { class: cls("intro", alias) });
  const head = h("div", { class: cls("head", alias) }, h("div", { class: cls("titles", alias) }, heading, intro));
  const content = h("div", { class: cls("content", alias), role: "region", "aria-labelledby": headingId });
  const found = h("div", { class: cls("found", alias), role: "status", "aria-live": "polite" });
  const main = h("div", { class: cls("main", alias) }, head, content, found);
  const body = h("div", { class: alias ? `ui-sect ${alias}` : "ui-sect" }, side, main);
  if (current) buttons.get(current.id)?.setAttribute("autofocus", "");

  const names = ["ui-sect-win", options.cls].filter(Boolean).join(" ");
  const d = open({ title, body, cls: names, onClose: options.onClose });
  rearrange(d, side, head, options.status ? main : null);

  const w: SectionedWindow = {
    d,
    body,
    side,
    main,
    content,
    input,
    nav,
    foot,
    head(text, line = "") {
      if (text !== heading.textContent) main.scrollTop = 0; // another page begins at its top
      heading.textContent = text;
      intro.textContent = line;
      intro.hidden = !line;
    },
    show,
    section: () => current?.id,
    query: () => query,
    mark(id) {
      for (const [section, button] of buttons) {
        if (section === id) button.setAttribute("aria-current", "true");
        else button.removeAttribute("aria-current");
      }
    },
    found(text) {
      // The same words put in again would be read out again.
      if (found.textContent !== text) found.textContent = text;
    },
    badge(id, text) {
      const badge = buttons.get(id)?.querySelector(".ui-nav-n");
      if (badge) badge.textContent = text === null || text === undefined ? "" : String(text);
    },
    clearSearch,
  };

  function show(id?: string): void {
    content.replaceChildren();
    main.scrollTop = 0;
    if (query && options.find) {
      w.mark(null);
      options.find(query, w);
      return;
    }
    found.textContent = "";
    const section = sections.find((entry) => entry.id === id) ?? sections[0];
    if (!section) return;
    current = section;
    options.onSection?.(section.id);
    w.mark(section.id);
    options.show(section.id, w);
  }

  function clearSearch(): void {
    input.value = "";
    query = "";
  }

  function goTo(id?: string): void {
    d.leave(() => {
      clearSearch();
      show(id);
    });
  }

  input.addEventListener("input", () => {
    const find = () => {
      query = input.value.trim() ? input.value : "";
      show(current?.id);
    };
    d.leave(find, clearSearch);
  });
  nav.addEventListener("click", (event) => {
    const button = (event.target as Element).closest<HTMLElement>("[data-section]");
    if (!button) return;
    goTo(button.dataset.section);
    head.scrollIntoView({ block: "nearest" }); // in a low window it lies below the list
  });
  nav.addEventListener("keydown", (event) => {
    const seen = [...buttons.values()].filter((button) => button.checkVisibility());
    const at = seen.indexOf(event.target as HTMLButtonElement);
    const next = at < 0 ? undefined : neighbour(seen, at, event.key, true);
    if (!next) return;
    event.preventDefault();
    next.focus();
    goTo(next.dataset.section);
  });
  return w;
}

function buttonOf({ id, label, icon: path }: Section, alias?: string): HTMLButtonElement {
  return h(
    "button",
    { type: "button", class: cls("nav-b", alias), "data-section": id },
    icon(path),
    h("span", { class: "ui-nav-l", text: label }),
    h("span", { class: "ui-nav-n" }),
  );
}

/** The title goes over the sidebar, the close button beside the section's title; the dialog's own head and foot go. */
function rearrange(d: DialogHandle, side: HTMLElement, head: HTMLElement, statusUnder: HTMLElement | null): void {
  const old = d.el.querySelector(".dlg-head")!;
  const closer = old.querySelector<HTMLElement>(".dlg-x")!;
  closer.title = "Close";
  side.prepend(old.querySelector("h2")!);
  head.append(closer);
  old.remove();
  statusUnder?.append(d.foot.querySelector(".dlg-status")!);
  d.foot.remove();
}
