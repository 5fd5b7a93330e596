import type { ReplyMessage } from "../../../agent/types";
import { isRecord, listOf } from "../../../base";
import type { ConsoleHost } from "../types";
import type { Started } from "./lost-start";

const KEY = "merroOwedStops";

/** A message to a job that was stopped before anybody knew the job, in a chat that was emptied since. */
interface Owed {
  lost: ReplyMessage;
  map: string;
}

/** Its job is stopped once it is found: the chat that would find it is gone. */
export function createOwedStops(
  settings: ConsoleHost["settings"],
  jobOf: (lost: ReplyMessage, map: string) => Promise<Started | undefined>,
  stop: (job: string) => Promise<unknown>,
) {
  const kept = () => listOf(settings.get<unknown>(KEY, [])).filter(isRecord) as unknown as Owed[];
  let isPaying = false;

  function owe(lost: ReplyMessage, map: string): void {
    settings.set(KEY, [...kept(), { lost, map }]);
  }

  /** With each look at the server's jobs. */
  async function pay(): Promise<void> {
    if (isPaying) return;
    isPaying = true;
    for (const { lost, map } of kept()) {
      const job = await jobOf(lost, map);
      if (job === undefined || job === "wait") continue;
      const isStopped = typeof job === "string" || (await stop(job.id).then(...YES_OR_NO));
      if (!isStopped) continue; // with the next look
      settings.set(
        KEY,
        kept().filter((one) => one.lost.sentAs !== lost.sentAs),
      );
    }
    isPaying = false;
  }

  return { owe, pay };
}

const YES_OR_NO = [() => true, () => false] as const;
