import type { MerroChat as Replies } from "./types";

const esc = (value: unknown): string =>
  String(value ?? "").replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);

/** To come: until its parts stand, a reply shows its words as they are, and its stream isn't read. */
export const MerroChat: Replies = {
  readSSE: async () => false,
  applyChunk: () => {},
  forMerro: (text) => text,
  setThinking: () => {},
  replyHTML: ({ content, error }) => `<p>${esc(content || error)}</p>`,
  accountHTML: () => "",
  foldLabel: () => "",
  spanWords: (seconds) => `${seconds} s`,
  setFoldsOpen: () => {},
  fileRefs: () => [],
  stripMedia: (text) => text,
  baseName: (path) => path.split("/").at(-1) ?? "",
  fileKind: () => "other",
  actions: () => [],
  stripActions: (text) => text,
  md: (text) => `<p>${esc(text)}</p>`,
  esc,
  linker: () => ({ title: () => "", missing: () => false, autolink: (text) => text, flag: (text) => text }),
  known: () => ({ bookPages: new Set(), numbers: new Set(), dates: new Set(), owners: new Set() }),
  setRefs: () => {},
};
