import { fetchedAtRest, h } from "../../base";
import type { Annotation } from "../../chain/types";
import { CorvaneKeys, CorvaneRealms } from "../../frame";
import { showBox, type ViewerPage } from "./draw";
import type { Pages } from "./pages";
import type { ExistingWords, MarkedWords, PageRect } from "./types";

export interface Marking {
  readonly on: boolean;
  set(on: boolean): void;
  /** Words are being marked, or what they name is being asked. */
  readonly hasBox: boolean;
  clearBox(): void;
  /** A highlight was clicked: true when that edits it. */
  pick(annotation: Annotation, event: MouseEvent): boolean;
  menu(annotation: Annotation, event: MouseEvent): void;
}

export interface MarkingOptions {
  pane: HTMLElement;
  pages: Pages;
  button: HTMLElement;
  /** The open document's place in its entry. */
  document(): number;
  onMark: ((words: MarkedWords) => void) | null | undefined;
}

type Spot = [x: number, y: number];

const TINY = 6;
// Around a click where no word is found: about a word's size.
const REACH_X = 40;
const REACH_Y = 9;

/** Marking words with the pointer: a box dragged over them, or a click on one. */
export function createMarking({ pane, pages, button, document: openDocument, onMark }: MarkingOptions): Marking {
  const { area } = pages;
  const quoting = fetchedAtRest(() => import("./quotes"));
  let isOn = false;
  let box: HTMLElement | null = null;
  /** The highlight that is being changed. */
  let picked: Element | null = null;
  /** Ends the drag in progress. */
  let drag: AbortController | null = null;
  let justMarked = false;

  button.addEventListener("click", () => set(!isOn));
  area.addEventListener("pointerdown", press);
  area.addEventListener("keydown", type);
  pane.addEventListener("keydown", cancel);
  // What asks about the marked words takes room from the pages.
  const sizes = new ResizeObserver(() => {
    (box ?? picked)?.scrollIntoView({ block: "nearest", inline: "nearest" });
    picked = null;
  });
  sizes.observe(area);

  function set(on: boolean): void {
    isOn = on && !!onMark;
    area.classList.toggle("doc-marking", isOn);
    button.setAttribute("aria-pressed", String(isOn));
    if (isOn) area.setAttribute("aria-description", "Press Enter to type words that this page has.");
    else area.removeAttribute("aria-description");
    if (!isOn) clearBox();
  }

  function clearBox(): void {
    drag?.abort();
    drag = null;
    box?.remove();
    box = null;
  }

  function cancel(event: KeyboardEvent): void {
    if (!isOn || event.defaultPrevented || !CorvaneKeys.is(event, "doc.cancel")) return;
    event.preventDefault(); // one press, one thing: full screen stays
    if (box) clearBox();
    else set(false);
  }

  /** Without a pointer, words of the page being read are typed. */
  function type(event: KeyboardEvent): void {
    const page = pages.list[pages.current() - 1];
    if (!isOn || event.key !== "Enter" || event.target !== area || !page) return;
    event.preventDefault();
    clearBox();
    const { x, y } = area.getBoundingClientRect();
    const scan = !pages.pdf;
    // Words typed of a scan stand somewhere on the page: its highlight is all of it, or there would be none.
    const rect: PageRect = [0, 0, 1, 1];
    onMark?.({
      page: page.n,
      doc: openDocument(),
      ...(scan && { rect }),
      quote: "",
      occurrence: 1,
      scan,
      occurrenceOf: finder(page.n),
      x,
      y,
    });
  }

  function press(event: PointerEvent): void {
    const target = event.target as Element;
    const page = pages.list.find(({ box }) => box.contains(target));
    if (!isOn || event.button !== 0 || !page) return;
    event.preventDefault();
    const isSecondFinger = drag !== null;
    clearBox();
    if (isSecondFinger) return; // it zooms the pages
    const bounds = page.box.getBoundingClientRect();
    const spotOf = ({ clientX, clientY }: PointerEvent): Spot => [
      within((clientX - bounds.left) / bounds.width),
      within((clientY - bounds.top) / bounds.height),
    ];
    const start = spotOf(event);
    const mine = h("div", { class: "doc-box" });
    box = mine;
    showBox(mine, [...start, ...start]);
    page.box.append(mine);

    drag = new AbortController();
    const { signal } = drag;
    // The pane may stand in a window of its own, and the focus in another.
    const view = pane.ownerDocument.defaultView!;
    const follow = (type: "pointermove" | "pointerup" | "pointercancel", act: (event: PointerEvent) => void) =>
      view.addEventListener(type, (move) => move.pointerId === event.pointerId && act(move), { signal });
    follow("pointermove", (move) => showBox(mine, between(start, spotOf(move))));
    follow("pointercancel", clearBox);
    follow("pointerup", (release) => {
      drag?.abort();
      drag = null;
      const rect = between(start, spotOf(release));
      const isTiny = (rect[2] - rect[0]) * bounds.width < TINY && (rect[3] - rect[1]) * bounds.height < TINY;
      if (isTiny && target.closest(".doc-mark")) return clearBox(); // the highlight's own click does the rest
      justMarked = true;
      setTimeout(() => {
        justMarked = false;
      });
      const around: PageRect = [
        within(start[0] - REACH_X / bounds.width),
        within(start[1] - REACH_Y / bounds.height),
        within(start[0] + REACH_X / bounds.width),
        within(start[1] + REACH_Y / bounds.height),
      ];
      void mark(mine, page, isTiny ? { start, around } : rect, release);
    });
    const off = CorvaneRealms.onWindow("keydown", stop, true);
    signal.addEventListener("abort", off);
  }

  function stop(event: KeyboardEvent): void {
    if (!CorvaneKeys.is(event, "doc.cancel")) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    clearBox();
  }

  async function mark(
    mine: HTMLElement,
    page: ViewerPage,
    marked: PageRect | { start: Spot; around: PageRect },
    { clientX: x, clientY: y }: PointerEvent,
  ): Promise<void> {
    const { pdf } = pages;
    const doc = openDocument();
    const source = pdf ? await pdf.getPage(page.n).catch(() => null) : null;
    const { textInRect, wordAt } = await quoting();
    let rect: PageRect;
    if (Array.isArray(marked)) rect = marked;
    else rect = (source && (await wordAt(source, ...marked.start).catch(() => null))) || marked.around;
    showBox(mine, rect);
    const words = source && (await textInRect(source, rect).catch(() => null));
    if (mine !== box) return; // cancelled, marked anew, or another document meanwhile
    const { quote, occurrence } = words || { quote: "", occurrence: 1 };
    onMark?.({ page: page.n, doc, rect: rect.map(rounded) as PageRect, quote, occurrence, scan: !pdf, x, y });
  }

  function existing(annotation: Annotation, { target, clientX: x, clientY: y }: MouseEvent) {
    picked = target as Element;
    const { page } = annotation;
    return { existing: annotation, page, doc: openDocument(), occurrenceOf: finder(page, annotation), x, y };
  }

  function finder(page: number, before?: Annotation): ExistingWords["occurrenceOf"] {
    const { pdf } = pages;
    if (!pdf) return undefined;
    return async (quote) => {
      const { occurrenceOn } = await import("./quotes");
      return occurrenceOn(await pdf.getPage(page), quote, before);
    };
  }

  return {
    get on() {
      return isOn;
    },
    set,
    get hasBox() {
      return box !== null;
    },
    clearBox,
    pick: (annotation, event) => {
      if (isOn && !justMarked) onMark?.(existing(annotation, event));
      return isOn;
    },
    menu: (annotation, event) => {
      if (!onMark) return;
      event.preventDefault();
      onMark({ ...existing(annotation, event), context: true });
    },
  };
}

const within = (part: number): number => Math.min(1, Math.max(0, part));
const rounded = (part: number): number => Math.round(part * 10_000) / 10_000;

const between = ([x, y]: Spot, [toX, toY]: Spot): PageRect => [
  Math.min(x, toX),
  Math.min(y, toY),
  Math.max(x, toX),
  Math.max(y, toY),
];
