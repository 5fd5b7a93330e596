/**
 * The app's documents: the main window's, and one for each window of its own. One page's scripts run them all, so code
 * that listens, looks elements up or opens a dialog asks here instead of assuming the one `document`.
 */
export interface Realms {
  /** The main document first, then the others in the order they joined. */
  docs(): Document[];
  /** Listens in every document, also in those that join later. The answer ends it. */
  on<K extends keyof DocumentEventMap>(type: K, callback: (event: DocumentEventMap[K]) => void, options?: Options): Off;
  /** The same on every document's window. */
  onWindow<K extends keyof WindowEventMap>(
    type: K,
    callback: (event: WindowEventMap[K]) => void,
    options?: Options,
  ): Off;
  /** The document the user last worked in: dialogs, context menus and toasts open there. */
  active(): Document;
  win(node?: Node | null): Window & typeof globalThis;
  doc(node?: Node | null): Document;
  /** The first match in any document, the main one's before the others'. */
  query<E extends Element = HTMLElement>(selector: string): E | null;
  add(doc: Document | null | undefined): void;
  remove(doc: Document | null | undefined): void;
  /** Call it after an element has moved to another document: whoever watches its size goes on hearing of it. */
  rehome(): void;
}

type Options = boolean | AddEventListenerOptions;
type Off = () => void;
type Page = Window & typeof globalThis;

interface Listener {
  type: string;
  callback: EventListener;
  options: Options | undefined;
  onWindow: boolean;
}

const documents: Document[] = typeof document === "undefined" ? [] : [document];
const listeners = new Set<Listener>();
let lastWorkedIn: Document | null = null;

// A document gets the focus as its window opens, which is not the user going there; these events are.
const GOING_THERE = ["pointerdown", "keydown", "contextmenu", "drop"];

function track(doc: Document): void {
  for (const type of GOING_THERE) doc.addEventListener(type, noteActive, true);
  watchScale(doc.defaultView as Page);
}

/** On a screen with another scale a page keeps its size, and what it has drawn is blurred until it is drawn anew. */
function watchScale(win: Page): void {
  const drawAnew = () => {
    watchScale(win);
    CorvaneRealms.rehome();
  };
  win.matchMedia(`(resolution: ${win.devicePixelRatio}dppx)`).addEventListener("change", drawAnew, { once: true });
}

function noteActive(event: Event): void {
  lastWorkedIn = event.currentTarget as Document;
}

function active(): Document {
  const doc = lastWorkedIn;
  return doc && documents.includes(doc) && doc.defaultView ? doc : documents[0]!;
}

function listen(type: string, callback: EventListener, options: Options | undefined, onWindow: boolean): Off {
  const listener = { type, callback, options, onWindow };
  listeners.add(listener);
  for (const doc of documents) attach(listener, doc);
  return () => {
    listeners.delete(listener);
    for (const doc of documents) detach(listener, doc);
  };
}

function attach({ type, callback, options, onWindow }: Listener, doc: Document): void {
  (onWindow ? doc.defaultView : doc)?.addEventListener(type, callback, options);
}

function detach({ type, callback, options, onWindow }: Listener, doc: Document): void {
  quietly(() => (onWindow ? doc.defaultView : doc)?.removeEventListener(type, callback, options));
}

function add(doc: Document | null | undefined): void {
  if (!doc || documents.includes(doc)) return;
  documents.push(doc);
  track(doc);
  for (const listener of listeners) attach(listener, doc);
}

function remove(doc: Document | null | undefined): void {
  const place = doc ? documents.indexOf(doc) : -1;
  if (!doc || place < 1) return; // the main document stays
  documents.splice(place, 1);
  for (const listener of listeners) detach(listener, doc);
  if (lastWorkedIn === doc) lastWorkedIn = null;
}

// An element of another window is no `instanceof Element` here, so kinds are told by `nodeType`.
function docOf(node?: Node | null): Document {
  if (!node) return documents[0]!;
  return node.nodeType === 9 ? (node as Document) : (node.ownerDocument ?? documents[0]!);
}

function winOf(node?: Node | null): Page {
  return (docOf(node).defaultView ?? window) as Page;
}

function query<E extends Element = HTMLElement>(selector: string): E | null {
  for (const doc of documents) {
    const found = doc.querySelector<E>(selector);
    if (found) return found;
  }
  return null;
}

const following = new Set<FollowingResizeObserver>();
const Platform = typeof ResizeObserver === "undefined" ? null : ResizeObserver;

/**
 * A resize observer made in one window never hears of an element in another. This one keeps an observer in each window
 * its elements are in, and takes them along when they move.
 */
class FollowingResizeObserver implements ResizeObserver {
  readonly #callback: ResizeObserverCallback;
  readonly #watched = new Map<Element, ResizeObserverOptions | undefined>();
  readonly #observers = new Map<Page, ResizeObserver>();

  constructor(callback: ResizeObserverCallback) {
    this.#callback = callback;
    following.add(this);
  }

  observe(element: Element, options?: ResizeObserverOptions): void {
    following.add(this); // it may have been disconnected before
    this.#watched.set(element, options);
    this.#observerFor(element).observe(element, options);
  }

  unobserve(element: Element): void {
    this.#watched.delete(element);
    for (const observer of this.#observers.values()) observer.unobserve(element);
  }

  disconnect(): void {
    this.#watched.clear();
    for (const observer of this.#observers.values()) observer.disconnect();
    this.#observers.clear();
    following.delete(this);
  }

  rehome(): void {
    for (const [element, options] of this.#watched) {
      for (const observer of this.#observers.values()) quietly(() => observer.unobserve(element));
      this.#observerFor(element).observe(element, options);
    }
    for (const [win, observer] of this.#observers) {
      if (win === window || isOpen(win)) continue;
      quietly(() => observer.disconnect());
      this.#observers.delete(win);
    }
  }

  #observerFor(element: Element): ResizeObserver {
    const home = winOf(element);
    const win = home.closed ? window : home;
    let observer = this.#observers.get(win);
    if (!observer) {
      const Kind = win === window ? Platform! : win.ResizeObserver;
      observer = new Kind((entries) => this.#callback(entries, this));
      this.#observers.set(win, observer);
    }
    return observer;
  }
}

function isOpen(win: Page): boolean {
  try {
    return !win.closed && documents.includes(win.document);
  } catch {
    return false;
  }
}

/** A window of its own may close or crash at any moment; what it can't do any more doesn't matter. */
export function quietly(step: () => void): void {
  try {
    step();
  } catch {}
}

// Whoever makes a resize observer from now on gets one that follows, without asking for it.
if (documents.length) track(documents[0]!);
if (Platform) globalThis.ResizeObserver = FollowingResizeObserver;

export const CorvaneRealms: Realms = {
  docs: () => [...documents],
  on: (type, callback, options) => listen(type, callback as EventListener, options, false),
  onWindow: (type, callback, options) => listen(type, callback as EventListener, options, true),
  active,
  win: winOf,
  doc: docOf,
  query,
  add,
  remove,
  rehome: () => {
    for (const observer of following) observer.rehome();
  },
};
