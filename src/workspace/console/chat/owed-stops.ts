import type { ReplyMessage } from "../../../agent/types";
import { isRecord, listOf } from "../../../base";
import type { ConsoleHost } from "../types";

const KEY = "merroOwedStops";

/** A message that was stopped before anybody knew what it began, and its chat's map. */
interface Owed {
  lost: ReplyMessage;
  map: string;
}

/** What the message began is stopped once it is found. The chat may be emptied by then, or the page closed. */
export function createOwedStops(
  settings: ConsoleHost["settings"],
  stopRun: (lost: ReplyMessage, map: string) => Promise<boolean>,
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
      if (!(await stopRun(lost, map))) continue; // with the next look
      settings.set(
        KEY,
        kept().filter((one) => one.lost.sentAs !== lost.sentAs),
      );
    }
    isPaying = false;
  }

  return { owe, pay };
}
