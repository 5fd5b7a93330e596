import { bytesText, counted, h } from "../../../base";

/** What a server says once projects are deleted for good. An older one says less. */
export interface ForeverAnswer {
  deleted?: unknown;
  freed?: unknown;
  removed?: Partial<
    Record<"jobs" | "conversations" | "uploads" | "documents" | "reports_waiting" | "reports_sent", number>
  >;
  kept?: { conversations?: number };
  waiting?: unknown[];
  left?: Partial<Record<"conversations" | "turns" | "documents" | "reports" | "reports_held", number>>;
  unfinished?: unknown;
  /** The server is still at work on the rest. */
  going_on?: unknown;
  remains?: string[];
  maps?: unknown[];
}

const FOREVER_REMAINS = [
  "What Merro itself remembers of the project: its own notes, its record of its sessions and its helpers' record. Merro keeps them on this server, and Corvane can't remove them.",
  "Backups or snapshots of this server, if its host makes them.",
  "Reports already sent to the Corvane team.",
  "The record of what was charged: each job's time and usage stay in the record of charges, without the project's name.",
  "The server's own log, which its host keeps, may still name the project's files.",
  "Copies you downloaded or exported, and the chat another browser or phone kept of it.",
  "Files you attached in chat before Corvane 3.1.18 that none of its jobs or conversations names: Corvane can't be sure which project they were for.",
  "The copy the Corvane desktop app keeps of the last project open with Merro, on a computer where it was open. It goes when Corvane there next signs in to Merro.",
  "Merro's documents the Corvane desktop app keeps in Documents › Corvane on another device where the project was open, which may stay there until Remove Downloaded Documents is used in Corvane's settings on that device; and on any device, a copy there that someone changed, or a file someone added, which Corvane leaves alone.",
];

export const FOREVER_OLD =
  "This server runs an older Corvane: it removes the project's files and history only. Merro's jobs and conversations about it, the files you attached and reports that hold it stay on the server until it is updated.";

/** What deleting takes, for one project or for many. */
export function foreverTakes(many: boolean): string {
  const [own, its, it] = many ? ["theirs", "their", "them"] : ["its own", "its", "it"];
  return `everything Corvane can tell is ${own} on this server: ${its} files and history, Merro's jobs and conversations about ${it}, the files you attached to those, reports that hold ${it} (one still waiting will not be sent), and library documents no other project uses.`;
}

export function foreverBody(lead: string, remains: readonly string[] = []): HTMLElement {
  const lines = remains.length ? remains : FOREVER_REMAINS;
  return h(
    "div",
    { class: "ask" },
    h("p", { text: lead }),
    h("p", { text: "Corvane can't remove:" }),
    h("ul", { class: "remains" }, ...lines.map((text) => h("li", { text }))),
  );
}

/** What went, what stayed and why, in the server's own counts. */
export function foreverDone(answer: ForeverAnswer): string {
  const { deleted, removed, kept, waiting, unfinished, going_on } = answer;
  const n = typeof deleted === "number" ? deleted : 1;
  const conversations = kept?.conversations ?? 0;
  const left = Array.isArray(waiting) ? waiting.length : 0;
  return [
    goneWords(n, answer),
    !removed && FOREVER_OLD,
    conversations > 0 &&
      `${counted(conversations, "conversation that is also about another project was kept", "conversations that are also about another project were kept")}.`,
    left > 0 &&
      `${counted(left, "deleted project was left as it is", "deleted projects were left as they are")}, because Merro is still working on a job of ${left === 1 ? "its" : "theirs"}. Stop the job, then delete it forever.`,
    ...leftWords(n, answer.left ?? {}),
    going_on && "Corvane goes on removing the rest.",
    unfinished &&
      !going_on &&
      "Corvane could not finish removing everything just now; it finishes when the server next starts.",
  ]
    .filter(Boolean)
    .join(" ");
}

function goneWords(n: number, { removed = {}, freed, going_on }: ForeverAnswer): string {
  if (n === 0) return "Nothing was deleted.";
  const { jobs = 0, conversations = 0, uploads = 0, documents = 0, reports_waiting = 0, reports_sent = 0 } = removed;
  const parts = [
    jobs && counted(jobs, "job of Merro's", "jobs of Merro's"),
    conversations && counted(conversations, "conversation"),
    uploads && counted(uploads, "attached file"),
    documents && `${counted(documents, "library file")} no other project uses`,
    reports_waiting &&
      `${counted(reports_waiting, "report")} that had not been sent yet (${itOrThey(reports_waiting)} will not be sent)`,
    reports_sent && counted(reports_sent, "copy of a sent report", "copies of sent reports"),
  ].filter(Boolean);
  const gone = n === 1 ? "Deleted for good, with its history" : `${n} projects deleted for good, with their history`;
  const along = parts.length ? `, and with ${n === 1 ? "it" : "them"} ${parts.join(", ")}` : "";
  return `${gone}${along}. Freed ${bytesText(freed)}${going_on ? " so far" : ""}.`;
}

/** What couldn't be told to be the project's own, and so stays. */
function leftWords(n: number, left: NonNullable<ForeverAnswer["left"]>): (string | false)[] {
  const { conversations = 0, turns = 0, documents = 0, reports = 0, reports_held = 0 } = left;
  const whose = n === 1 ? "it" : "one of them";
  const talks = conversations + turns;
  const said = [
    conversations && counted(conversations, "conversation"),
    turns && counted(turns, "chat turn's record", "chat turns' records"),
  ].filter(Boolean);
  const about =
    n === 1
      ? "from around its time in a folder it had may also hold it"
      : "from around their time in folders they had may also hold one of them";
  return [
    talks > 0 &&
      `Not all of it could be removed: ${said.join(" and ")} ${talks === 1 ? "names" : "name"} a folder ${whose} had, and Corvane couldn't be sure ${talks === 1 ? "it was" : "they were"} only ${n === 1 ? "this project's" : "theirs"}, so ${staying(talks)}.`,
    documents > 0 &&
      `${counted(documents, "library document")} ${whose} used ${documents === 1 ? "stays" : "stay"}: another project's files couldn't all be read to check they don't use ${documents === 1 ? "it" : "them"}. Corvane tries again when the server next starts.`,
    reports > 0 &&
      `${counted(reports, "report")} ${about}, and Corvane couldn't be sure, so ${staying(reports)} on this server.`,
    reports > 0 && heldWords(reports, Math.min(reports_held, reports)),
  ];
}

function heldWords(reports: number, held: number): string | false {
  if (!held) return false;
  const who = reports === 1 ? "It" : held === reports ? "They" : held === 1 ? "One of them" : `${held} of them`;
  return `${who} had not been sent yet and ${held === 1 ? "is" : "are"} held: ${itOrThey(held)} won't be sent.`;
}

const itOrThey = (n: number) => (n === 1 ? "it" : "they");
const staying = (n: number) => (n === 1 ? "it stays" : "they stay");
