import type { SecretKind, StepElement } from "../types";
import { foreignSignIn, isPinWord, isSentCode, secretWords } from "./words";

const wordsOf = ({ name, label, id, field }: StepElement): string => [name, label, id, field].filter(Boolean).join(" ");

/** The kind of secret that a recorded field holds, or none: by what the browser was told of it, else by its words. */
export const secretField = (el: StepElement): SecretKind | "" =>
  fieldKind({ type: el.type, autocomplete: el.autocomplete, words: wordsOf(el), near: el.near });

/** The same for a field in a page, which has more words. */
export function fieldKind({ type = "", autocomplete = "", words = "", near = "" }): SecretKind | "" {
  const kind =
    toldKind(type.toLowerCase(), autocomplete.toLowerCase()) || secretWords(words, near) || foreignSignIn(words);
  // "The code we e-mailed you" is no user name.
  if ((!kind || kind === "username") && isSentCode(words)) return "password";
  return kind || (type.toLowerCase() === "hidden" ? "hidden" : "");
}

/** By its type, and by what it says that a browser may fill in. */
export function toldKind(type: string, autocomplete: string): SecretKind | "" {
  const fillings = autocomplete.split(/\s+/); // "billing cc-number"
  if (type === "password" || autocomplete.includes("password") || fillings.includes("one-time-code")) return "password";
  if (fillings.some((filling) => /^(?:cc|transaction)-/.test(filling))) return "payment";
  if (/\bbday/.test(autocomplete)) return "personal";
  return type === "email" || /\b(?:username|email)\b/.test(autocomplete) ? "username" : "";
}

/** It is named for a PIN, which may as well be a parcel's. */
export const pinNamed = (el: StepElement): boolean => isPinWord(wordsOf(el));
