import { keep, kept } from "../base";
/**
 * The theme and whether it is light or dark. The page's head applies it before anything is drawn, so this file imports
 * nothing.
 */
export type Look = "" | "fieldbook";
export type Mode = "light" | "dark" | "system";

const LOOK = "corvane.next.look";
const MODE = "corvane.next.mode";
const LOOKS: readonly unknown[] = ["", "fieldbook"];
const MODES: readonly unknown[] = ["light", "dark", "system"];

/** "fieldbook" is Classic, the field book; empty is Navy. */
function look(): Look {
  const kept = read(LOOK);
  return LOOKS.includes(kept) ? (kept as Look) : defaultLook();
}

const defaultLook = (): Look => "";

function mode(): Mode {
  const kept = read(MODE);
  if (MODES.includes(kept)) return kept as Mode;
  return look() === "fieldbook" ? "light" : "system"; // a field book is paper until its owner says otherwise
}

function apply(root: Element | null | undefined = rootElement()): void {
  if (!root) return;
  put(root, "data-look", look());
  put(root, "data-theme", mode() === "system" ? "" : mode());
}

function setLook(value: Look): void {
  if (!LOOKS.includes(value)) return;
  keep(LOOK, value);
  apply();
}

function setMode(value: Mode): void {
  if (!MODES.includes(value)) return;
  keep(MODE, value);
  apply();
}

function dark(): boolean {
  const now = mode();
  return now === "dark" || (now === "system" && matchMedia("(prefers-color-scheme: dark)").matches);
}

const rootElement = () => (typeof document === "undefined" ? null : document.documentElement);

function put(root: Element, name: string, value: string): void {
  if (value) root.setAttribute(name, value);
  else root.removeAttribute(name);
}

function read(key: string): unknown {
  return kept<unknown>(key, null);
}

export const CorvaneLook = { look, mode, defaultLook, apply, setLook, setMode, dark };
