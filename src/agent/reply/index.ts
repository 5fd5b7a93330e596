import { accountHTML, foldLabel, setFoldsOpen, spanWords } from "./account";
import { actions, stripActions } from "./actions";
import { esc } from "./escape";
import { baseName, fileKind, fileRefs, stripMedia } from "./files";
import { known } from "./known";
import { linker } from "./linker";
import { md } from "./markdown";
import { replyHTML } from "./render";
import { applyChunk, forMerro, readSSE, setThinking } from "./stream";
import type { MerroChat as Replies } from "./types";
import { setRefs } from "./words";

export const MerroChat: Replies = {
  readSSE,
  applyChunk,
  forMerro,
  setThinking,
  replyHTML,
  accountHTML,
  foldLabel,
  spanWords,
  setFoldsOpen,
  fileRefs,
  stripMedia,
  baseName,
  fileKind,
  actions,
  stripActions,
  md: (text) => md(text),
  esc,
  linker,
  known,
  setRefs,
};
