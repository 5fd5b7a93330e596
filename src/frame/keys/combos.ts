/**
 * Key combinations as text: "Mod+Shift+Z", "?", "F10". Mod is Command on a Mac and Control elsewhere. A symbol carries
 * its Shift in itself, so a question mark is "?" on every keyboard.
 */
export interface KeyPress {
  key: string;
  code?: string;
  ctrlKey?: boolean;
  metaKey?: boolean;
  altKey?: boolean;
  shiftKey?: boolean;
}

export interface Combo {
  modifiers: string[];
  key: string;
}

const MODIFIERS = ["Mod", "Ctrl", "Alt", "Shift"];
const SYMBOLS: Record<string, string> = { Mod: "⌘", Ctrl: "⌃", Alt: "⌥", Shift: "⇧" };
const KEY_NAMES = new Map([
  ["ArrowLeft", "←"],
  ["ArrowRight", "→"],
  ["ArrowUp", "↑"],
  ["ArrowDown", "↓"],
  ["Escape", "Esc"],
  ["Delete", "Del"],
  ["-", "−"],
]);

export function comboOf(press: KeyPress, mac: boolean): string {
  const key = keyOf(press);
  const modifiers: string[] = [];
  if (mac ? press.metaKey : press.ctrlKey) modifiers.push("Mod");
  if (mac && press.ctrlKey) modifiers.push("Ctrl");
  if (press.altKey) modifiers.push("Alt");
  if (press.shiftKey && (key.length > 1 || /[a-z]/i.test(key))) modifiers.push("Shift");
  return written({ modifiers, key });
}

function keyOf({ key }: KeyPress): string {
  return key === " " || key === "Spacebar" ? "Space" : (key ?? "");
}

/** The one written form, so that definitions, stored keys and presses compare as texts. */
export const normalize = (combo: string): string => written(parse(combo));

/** A combo's parts: the key is never cut at the + key. */
export function parse(combo: string): Combo {
  const text = combo.trim();
  const plus = text === "+" || text.endsWith("++");
  const parts = (plus ? text.slice(0, -1) : text)
    .split("+")
    .map((part) => part.trim())
    .filter(Boolean);
  const last = plus ? "+" : (parts.pop() ?? "");
  const held = new Set(parts.map((part) => part.toLowerCase()));
  return {
    modifiers: MODIFIERS.filter((modifier) => held.has(modifier.toLowerCase())),
    key: last.toLowerCase() === "space" ? "Space" : capital(last),
  };
}

export const written = ({ modifiers, key }: Combo): string => [...modifiers, capital(key)].join("+");

// "ß" grows to two letters in capitals and would read as a named key.
function capital(key: string): string {
  const upper = key.toUpperCase();
  return key.length === 1 && upper.length === 1 ? upper : key;
}

export function labelOf(combo: string, mac: boolean): string {
  const { modifiers, key } = parse(combo);
  const name = KEY_NAMES.get(key) ?? key;
  if (mac) return modifiers.map((modifier) => SYMBOLS[modifier]).join("") + name;
  return [...modifiers.map((modifier) => (modifier === "Mod" ? "Ctrl" : modifier)), name].join("+");
}

/** The combo without Shift and Alt, for keys where these only make a step bigger or finer. */
export function loosened(combo: string): string {
  const { modifiers, key } = parse(combo);
  return written({ modifiers: modifiers.filter((modifier) => modifier !== "Shift" && modifier !== "Alt"), key });
}

const UNSHIFTED = new Map([
  ["BracketLeft", "["],
  ["BracketRight", "]"],
  ["Minus", "-"],
  ["Equal", "="],
  ["Comma", ","],
  ["Period", "."],
  ["Slash", "/"],
  ["Semicolon", ";"],
  ["Quote", "'"],
  ["Backquote", "`"],
  ["Backslash", "\\"],
]);

/**
 * What a symbol key gives when neither Shift nor Alt is held, or null. With Shift the key "[" arrives as "{", and is
 * still the key that turns a layer, only further.
 */
export function unshifted(press: KeyPress): string | null {
  if (!press.shiftKey && !press.altKey) return null;
  if (press.key?.length !== 1 || /[\p{L}\s]/u.test(press.key)) return null;
  return UNSHIFTED.get(press.code ?? "") ?? /^Digit(\d)$/.exec(press.code ?? "")?.[1] ?? null;
}
