/*
 * Shows one reply's work and keeps it current while the turn runs. A reply is chosen by show, by
 * follow or by the Latest button, and each goes through reset, which raises generation, empties
 * what was held and starts look. look asks for the events since next, draws them and sets a timer
 * for another round while the turn is running. A request that returns under an older generation
 * drops its answer. The full record is read only when its button is pressed, and Copy All writes
 * out whatever is held by then.
 */
import { h, messageOf } from "../../base";
import type { ReplyMessage } from "../reply/types";
import { hint } from "./layout";
import type { MerroWorkDeps, TurnWork, WorkEvent, WorkHandle } from "./types";
import type { WorkHead } from "./work";
import { readRecord } from "./work-record";
import { createRows } from "./work-rows";
import type { RecordSession } from "./work-session";
import { allText, timesOf } from "./work-text";
import { badgeOf, isSameRun, useOf } from "./work-words";

const POLL_MS = 1500;
const NEAR_BOTTOM_PX = 30;

const INVITES = "Send Merro a message, or press Under the Hood on one of its replies.";
const GONE = "This reply's work isn't kept on the server any more (it keeps the last 50).";
const OVERLAPS = " (another turn ran at the same time: its calls are counted too)";

/** One reply from the inside. Everything read for it ends with it. */
export function createWork(deps: MerroWorkDeps, head: WorkHead, body: HTMLElement): WorkHandle {
  const { api, latest, labelOf, onOpen } = deps;
  const summary = h("div", { class: "work-summary" });
  const list = h("ol", { class: "work-events" });
  const record = h("div", { class: "work-record" });
  body.replaceChildren(summary, list, record);

  let turn: string | null = null;
  let label = "";
  let follows = true;
  /** Raised at every reset: an answer to what was asked before is nobody's any more. */
  let generation = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  // The position sent as since with the next request; 0 asks from the start of the turn.
  let next = 0;
  let last: TurnWork | null = null;
  let events: WorkEvent[] = [];
  let sessions: RecordSession[] = [];
  let rows = createRows(list);
  // The generation whose full record is being read, or 0 for none. The first reset raises
  // generation to 1, so 0 never matches a real one.
  let recordOf = 0;

  function reset(to: string | null, name = ""): void {
    generation++;
    clearTimeout(timer);
    turn = to;
    label = name;
    next = 0;
    last = null;
    events = [];
    sessions = [];
    list.replaceChildren();
    // New rows forget the former turn's steps and growing run, whose elements have just left the
    // list.
    rows = createRows(list);
    record.replaceChildren();
    head.subject.textContent = to ? name || "Reply" : "No reply chosen";
    head.copyAll.disabled = !to;
    head.fullRecord.disabled = !to;
    summary.replaceChildren(...(to ? [] : [hint(INVITES)]));
    // Comes last because look reads generation and next before its first wait, and both must
    // already be those of the new turn.
    if (to) void look(to);
  }

  async function look(asked: string): Promise<void> {
    const mine = generation;
    let work: TurnWork;
    try {
      work = await api(`trainer/work?turn=${encodeURIComponent(asked)}&since=${next}`);
    } catch (error) {
      if (mine !== generation) return;
      const isGone = (error as { status?: number }).status === 404;
      summary.replaceChildren(hint(isGone ? GONE : `Couldn't read Merro's work: ${messageOf(error)}`));
      return;
    }
    if (mine !== generation) return;
    // Measured before anything is added, since new rows raise scrollHeight. With heights 1000 and
    // 400 and scrollTop 575, 25 px remain, so the view follows to the new end; a reader further up
    // isn't moved.
    const isAtEnd = body.scrollHeight - body.scrollTop - body.clientHeight <= NEAR_BOTTOM_PX;
    last = work;
    summary.replaceChildren(...summaryOf(work));
    for (const event of work.events ?? []) add(event);
    // A missing or zero next keeps the old position, so the turn isn't asked for from the start
    // again.
    next = work.next || next;
    if (isAtEnd) body.scrollTop = body.scrollHeight;
    // The timer is set only after an answer has been worked through, so two polls of one turn
    // don't overlap. reset clears it.
    if (work.running) timer = setTimeout(() => look(asked), POLL_MS);
  }

  /** Of a run, only the newest version is kept: each holds all of it. */
  function add(event: WorkEvent): void {
    // rows.add makes the same comparison with the event before, which keeps this list and the rows
    // on screen in step.
    if (isSameRun(events.at(-1), event)) events.pop();
    events.push(event);
    rows.add(event);
  }

  function setFollowing(on: boolean): void {
    follows = on;
    head.latest.setAttribute("aria-pressed", String(on));
  }

  const text = (): string => (turn ? allText({ turn, label, last, events, sessions }) : "");

  head.latest.addEventListener("click", () => {
    setFollowing(true);
    const reply = latest();
    const newest = reply?.turn || reply?.work;
    // Without this check, a press while the newest reply is already shown would throw away what
    // was read and fetch it again.
    if (reply && newest && newest !== turn) reset(newest, labelOf(reply));
  });

  head.copyAll.addEventListener("click", async () => {
    const all = text();
    if (!all) return;
    const isCopied = await deps.copy(all);
    if (isCopied) deps.toast(`Copied Merro's Work: ${all.length.toLocaleString()} characters.`);
    else deps.toast("Couldn't copy to the clipboard here.", true);
  });

  head.fullRecord.addEventListener("click", async () => {
    const mine = generation;
    if (!turn || recordOf === mine) return; // it is being read
    recordOf = mine;
    // A second press reads the record afresh, so the sessions of the first must go or they would
    // be copied twice.
    sessions = [];
    const isWanted = () => mine === generation;
    try {
      await readRecord({ api, turn, area: record, isWanted, keep: (session) => sessions.push(session) });
    } finally {
      // After a reset, recordOf may already belong to a newer reading, which an older one must not
      // clear.
      if (isWanted()) recordOf = 0;
    }
  });

  reset(null);
  setFollowing(true);
  return {
    show(shown, name) {
      setFollowing(false);
      onOpen();
      // A turn that is already shown keeps its rows, its record and its polling.
      if (shown !== turn) reset(shown, name);
    },
    follow(reply: ReplyMessage) {
      // Replies without a turn are passed over, and repeated calls for the same turn change
      // nothing.
      if (follows && reply.turn && reply.turn !== turn) reset(reply.turn, labelOf(reply));
    },
    current: () => turn,
    text,
  };
}

function summaryOf(work: TurnWork): HTMLElement[] {
  const { running, billed } = work;
  const use = useOf(work) + (billed && !billed.error && billed.overlapped ? OVERLAPS : "");
  // With no figures yet, a running turn gets a line saying when they come; an ended one gets no
  // meters line.
  const meters = use || (running ? "Tokens and cost come when it finishes." : "");
  return [
    h(
      "p",
      {},
      h("span", { class: `monitor-badge${running ? " live" : ""}`, text: badgeOf(work) }),
      " ",
      h("span", { text: timesOf(work) }),
    ),
    ...(meters ? [h("p", { class: "work-meters", text: meters })] : []),
  ];
}
