import { CorvaneJobWords } from "../../../../agent/replies";
import type { JobRecord } from "../../../../agent/types";
import { isRecord, listOf, recordOf, within } from "../../../../base";
import type { ApiError } from "../../../../store";
import type { Later } from "../../context";
import type { ChatMessage, ConsoleHost } from "../../types";
import type { ChatStore } from "../parts";
import { isReply, jobIsOpen } from "../replies";
import { type Errand, type Happening, isSettled, mayStillCome, type NewJobs } from "./errand";

/** A look that hangs is given up, and holds no other up. */
const LOOK_WITHIN_MS = 10_000;

/** Asks the server what became of a message: by its id, and where that tells nothing, by the list of jobs. */
export function createInquiry({ apiJSON }: Pick<ConsoleHost["storage"], "apiJSON">, later: Later<"asking" | "store">) {
  async function ask(errand: Errand): Promise<Happening> {
    const answer = await getRun(errand.id);
    if (answer === "away") return { it: "server away" };
    const knowsIds = isOf(answer, errand.id);
    const [job] = knowsIds ? listOf(answer.jobs) : [];
    if (knowsIds && answer.id) return { it: "began", run: { turn: String(answer.id) } };
    if (job) return { it: "began", run: { job: String(job) } };

    const it = knowsIds ? "isn't there" : "can't be known";
    const at = Date.now();
    if (errand.to === "turn" || (knowsIds && mayStillCome(errand, at))) return { it, at };
    const { asking, store } = later();
    const { live } = asking;
    // What another message starts just now would be taken for this one's, of which its owner may have been told already.
    const isAnothers = isSettled(errand) || (live?.starting && live.question?.id !== errand.id);
    if (!knowsIds && isAnothers) return { it: "server away" };
    const jobs = await get("jobs");
    return isRecord(jobs) ? { it, at, newJobs: newJobs(errand, jobs, chatOf(errand, store)) } : { it: "server away" };
  }

  /** A server that knows the message by its id has begun one run for it. Nothing else is said of one that is away. */
  async function isOneRun(id: string): Promise<boolean> {
    const answer = await getRun(id);
    return answer === "away" || isOf(answer, id);
  }

  const getRun = (id: string): Promise<unknown> => get(`chat/turn?key=${encodeURIComponent(id)}`);

  /** Only a 404 says that there is no such thing. Any other trouble says nothing of the message. */
  async function get(path: string): Promise<unknown> {
    try {
      return await within(LOOK_WITHIN_MS, (signal) => apiJSON(path, { noWake: true, signal }));
    } catch (error) {
      return (error as ApiError).status === 404 ? null : "away";
    }
  }

  return { ask, isOneRun };
}

/** Older servers know only their turns' ids. */
const isOf = (answer: unknown, id: string): answer is Record<string, unknown> => isRecord(answer) && answer.key === id;

export const chatOf = ({ map }: Pick<Errand, "map">, store: ChatStore): readonly ChatMessage[] =>
  store.chatAt === map ? store.messages : store.readChat(map);

/**
 * The project's jobs that weren't there before the message left and that no other message began; and the chat's own, where
 * one has gone on since.
 */
export function newJobs({ map, before }: Errand, list: unknown, messages: readonly ChatMessage[]): NewJobs {
  const known = new Map(messages.flatMap((one) => (isReply(one) && one.job ? [[one.job.id, one] as const] : [])));
  const jobs = listOf(recordOf(list).jobs).filter(isRecord) as unknown as JobRecord[];
  const isNew = ({ id, project, status, turns = 0 }: JobRecord): boolean => {
    if ((project?.map ?? "") !== map) return false;
    const own = known.get(id);
    if (!before) return !own && CorvaneJobWords.OPEN.has(status);
    const then = before.find((one) => one.id === id);
    if (!then) return !own;
    return !!own && !jobIsOpen(own) && (status !== then.status || turns > (then.turns ?? 0));
  };
  return jobs.filter(isNew);
}
