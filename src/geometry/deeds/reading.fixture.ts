import { readDescription as read } from "./read-description";

/** A description as a project in feet has it read. */
export const readDescription = (text: string) => read(text, { typed: "ft", foot: "ft", precision: "second" });
export const parseCalls = (text: string) => readDescription(text).calls;
