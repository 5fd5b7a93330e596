/** What a key press on the page does. */
export type KeyAct =
  | { act: "nothing" }
  /** The agent drives: the owner is asked whether to take over. */
  | { act: "ask" }
  | { act: "copy" }
  | { act: "key"; key: string }
  | { act: "type"; text: string }
  /** To the remote screen's own client. */
  | { act: "pass" }
  /** Kept from that client, with nothing done. */
  | { act: "keep" };

export type Pressed = Pick<KeyboardEvent, "key" | "ctrlKey" | "metaKey" | "altKey" | "shiftKey"> & {
  /** AltGr, which types a character, reads as Ctrl with Alt. */
  altGraph?: boolean;
};

const MODIFIERS = new Set(["Control", "Shift", "Alt", "Meta"]);
const KEYS = new Set([
  ...["Enter", "Tab", "Backspace", "Delete", "Escape", "ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight"],
  ...["PageUp", "PageDown", "Home", "End", "Insert"],
  ...Array.from({ length: 12 }, (_, at) => `F${at + 1}`),
]);

/** On the picture. */
export function onPicture(pressed: Pressed, isOwners: boolean): KeyAct {
  const { key, ctrlKey, metaKey, altKey, shiftKey, altGraph } = pressed;
  if (MODIFIERS.has(key)) return { act: "nothing" };
  if (!isOwners) return { act: key === "Tab" ? "nothing" : "ask" };
  const letter = clipboardKey(pressed);
  if (letter === "c") return { act: "copy" };
  if (letter === "v") return { act: "nothing" }; // the paste brings the text
  const isNamed = KEYS.has(key);
  const isCharacter = [...key].length === 1;
  if (altGraph && isCharacter) return { act: "type", text: key };
  const isHeld = ctrlKey || metaKey || altKey || (isNamed && shiftKey);
  if (isHeld && (isNamed || isCharacter)) return { act: "key", key: combined(pressed) };
  if (isNamed) return { act: "key", key };
  return isCharacter ? { act: "type", text: key } : { act: "nothing" };
}

/** On the remote screen, before its client sees the key. */
export function onScreen(pressed: Pressed, isOwners: boolean): KeyAct {
  const { key, ctrlKey, metaKey } = pressed;
  if (MODIFIERS.has(key)) return { act: isOwners ? "pass" : "keep" };
  if (!isOwners) return { act: key === "Tab" ? "keep" : "ask" };
  const letter = clipboardKey(pressed);
  if (letter === "c") return { act: "copy" };
  if (letter === "v") return { act: "keep" };
  // A shortcut of the owner's own computer, on a browser that knows it by Control.
  return metaKey && !ctrlKey && key.length === 1 ? { act: "key", key: combined(pressed) } : { act: "pass" };
}

const clipboardKey = ({ key, ctrlKey, metaKey, altKey }: Pressed): string =>
  (ctrlKey || metaKey) && !altKey ? key.toLowerCase() : "";

function combined({ key, ctrlKey, metaKey, altKey, shiftKey }: Pressed): string {
  const held = [(ctrlKey || metaKey) && "Control", altKey && "Alt", shiftKey && "Shift"].filter(Boolean);
  return [...held, KEYS.has(key) ? key : key.toLowerCase()].join("+");
}
