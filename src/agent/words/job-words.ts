import type { JobWords } from "./types";
export const CorvaneJobWords = {} as JobWords;
