import type { SecretKind, StepElement } from "../types";
import { isPinWord, secretWords } from "./words";

const wordsOf = ({ name, label, id, field }: StepElement): string => [name, label, id, field].filter(Boolean).join(" ");

/** The kind of secret that a recorded field holds, or none: by what the browser was told of it, else by its words. */
export function secretField(el: StepElement): SecretKind | "" {
  const type = (el.type ?? "").toLowerCase();
  const filled = (el.autocomplete ?? "").toLowerCase();
  if (type === "password" || filled.includes("password") || filled === "one-time-code") return "password";
  if (/^(?:cc|transaction)-/.test(filled)) return "payment";
  if (/\bbday/.test(filled)) return "personal";
  if (type === "email" || /\b(?:username|email)\b/.test(filled)) return "username";
  return secretWords(wordsOf(el), el.near) || (type === "hidden" ? "hidden" : "");
}

/** It is named for a PIN, which may as well be a parcel's. */
export const pinNamed = (el: StepElement): boolean => isPinWord(wordsOf(el));
