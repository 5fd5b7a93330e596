import { MerroChat, MerroProgress } from "../../../../agent/replies";
import type { ReplyMessage, ReplyStep } from "../../../../agent/types";
import { h } from "../../../../base";
import type { Later } from "../../context";
import type { ChatMessage, ConsoleHost, NoteMessage, UserMessage } from "../../types";
import { comesElsewhere, isReply, isUnheard } from "../replies";
import { type Piece, pieceOf, piecesOf } from "./drawn";

const ASKING: ReplyStep = {
  id: "corvane-unheard",
  status: "running",
  icon: "↻",
  text: "The connection dropped. Corvane is asking whether Merro got this.",
};

type Host = Pick<ConsoleHost, "map" | "work">;

/** A reply from top to bottom; once it has ended, its files stand under its words. */
export interface ReplyParts {
  words: readonly Piece[];
  /** It stays in the page while the rest is drawn again. */
  progress: HTMLElement | null;
  /** What its job asks of the owner: in sight at the log's end, however long the list of what was found is. */
  end: readonly Piece[];
}

/** Draws one message. */
export function createMessages(host: Host, later: Later) {
  const msgEl = (message: ChatMessage): HTMLElement => (isReply(message) ? replyEl(message) : wordsEl(message));

  function replyEl(reply: ReplyMessage): HTMLElement {
    // A screen reader reads it out once it is whole, not again with each word that comes.
    const waits = reply.streaming && { "aria-busy": "true", "aria-live": "off" }; // some heed the one, some the other
    const el = h("div", { class: "chat-msg merro", ...waits });
    if (reply.streaming) return el; // filled piece by piece
    const { words, progress, end } = partsOf(reply);
    for (const piece of words) el.append(...piece.nodes());
    later().cards.filesFor(reply, el);
    if (progress) el.append(progress);
    for (const piece of end) el.append(...piece.nodes());
    return el;
  }

  const partsOf = (reply: ReplyMessage): ReplyParts => ({
    words: wordsOf(reply),
    progress: progressOf(reply),
    end: endOf(reply),
  });

  function endOf(reply: ReplyMessage): Piece[] {
    const { store, jobLine } = later();
    const line = reply.job && jobLine.jobLine(reply.job);
    const notes = store.messages.flatMap((one) => (one.role === "note" && one.replyAt === reply.at ? [one.text] : []));
    line?.prepend(...notes.map((text) => h("p", { class: "job-more", text })));
    return [line, hoodButton(reply)].flatMap((part) => (part ? [pieceOf(part)] : []));
  }

  function wordsOf(reply: ReplyMessage): Piece[] {
    const isElsewhere = comesElsewhere(later().store.messages, reply);
    const more = isElsewhere ? [pieceOf(h("div", { class: "gc-note", text: "Merro is still replying." }))] : [];
    return [...saidIn(reply), ...more];
  }

  function saidIn(reply: ReplyMessage): Piece[] {
    try {
      const { live } = later().asking;
      const isAsked = live?.msg === reply && isUnheard(live);
      const shown = isAsked ? { ...reply, steps: [...(reply.steps ?? []), ASKING] } : reply;
      return piecesOf(MerroChat.replyHTML(shown)); // escaped there, so safe to show
    } catch {
      return [pieceOf(document.createTextNode(reply.content || reply.error || ""))]; // the rest of the chat still shows
    }
  }

  /** Null when the reply's work has added nothing that is worth telling. */
  function progressOf(reply: ReplyMessage): HTMLElement | null {
    return reply.prog && MerroProgress.summary(reply) ? later().progress.progressEl(reply) : null;
  }

  /** For trainers: the turn as the agent went through it. */
  function hoodButton(reply: ReplyMessage): HTMLElement | null {
    const { work } = host;
    const turn = reply.turn || reply.work;
    if (!work || !turn) return null;
    const title = "See this reply from the inside in Merro's Work: its reasoning, what it ran and what came back";
    const onclick = () => work.show(turn, later().transcript.workLabel(reply));
    return h("button", { type: "button", class: "btn small chat-hood", text: "Under the Hood", title, onclick });
  }

  function wordsEl(message: UserMessage | NoteMessage): HTMLElement {
    const el = h("div", { class: `chat-msg ${message.role}` }, shownOf(message));
    if (message.role === "note") {
      const { act } = message;
      const onclick = () => runNote(message);
      if (act)
        el.append(" ", h("button", { type: "button", class: "btn small chat-note-act", text: act.label, onclick }));
      return el;
    }
    const { text, shown, files, refused = [] } = message;
    if (shown && shown !== text) {
      const told = h(
        "details",
        { class: "chat-told" },
        h("summary", { text: "What Corvane told Merro" }),
        h("pre", { text }),
      );
      el.append(told);
    }
    if (files?.length) el.append(h("div", { class: "chat-att", text: `📎 ${files.join(", ")}` }));
    el.append(...refused.map((line) => h("div", { class: "chat-att", text: line })));
    return el;
  }

  /** Shows a chat or opens a project. It never sends anything. */
  function runNote(note: NoteMessage): void {
    const { following } = later();
    const { show, open } = note.act ?? {};
    if (show && show === host.map.path) {
      following.chatHeld = show;
      following.showItsChat();
    } else if (show || open) void host.map.open(show || open);
  }

  return { msgEl, partsOf };
}

/** A note that a job's reply shows, over the job's line. */
export const isInReply = (message: ChatMessage, messages: readonly ChatMessage[]): boolean =>
  message.role === "note" &&
  !!message.replyAt &&
  messages.some((one) => isReply(one) && !!one.job && one.at === message.replyAt);

const shownOf = (message: UserMessage | NoteMessage): string =>
  (message.role === "user" && message.shown) || message.text;
