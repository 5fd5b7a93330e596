import { folderOf, isRecord, joinPath, kept, keptText } from "../base";
import { CorvaneApiLevel } from "./api-level";
import { host } from "./host";

/** The device keeps the sign-in to its server under this name. */
export const TOKEN = "corvane.token";

/**
 * What a start asks its server, asked from the page's head: the answers are there when the page's code is. Each is for
 * the very same question, once, and for nothing after a change.
 */
export interface EarlyAnswers {
  /** By the request's path; null where it has been taken, or failed and is to be asked again. */
  readonly byPath: Map<string, Promise<Response | null>>;
  over: boolean;
}

/** What the page remembers under these names decides what it opens. */
export interface Remembered {
  lastMap: string;
  /** With a map's path: its last change may still be on its way. */
  closingMap: string;
}

/** The page's code takes an answer in place of asking. Null where it must ask itself. */
export async function earlyAnswer(path: string): Promise<Response | null> {
  const answers = host().corvaneEarly;
  if (!answers || answers.over) return null;
  const answer = answers.byPath.get(path);
  answers.byPath.set(path, Promise.resolve(null)); // what is asked again is asked of the server
  const given = (await answer) ?? null;
  return answers.over ? null : given;
}

export function endEarlyAnswers(): void {
  const answers = host().corvaneEarly;
  if (!answers) return;
  answers.over = true;
  answers.byPath.clear();
}

/** Runs in the page's head. The status, the map that will open, and its chain. */
export async function askEarly({ lastMap, closingMap }: Remembered): Promise<void> {
  if (!document.querySelector('meta[name="corvane-server"]')) return; // the page keeps its files itself
  const answers: EarlyAnswers = { byPath: new Map(), over: false };
  host().corvaneEarly = answers;
  const headers: Record<string, string> = { "X-Corvane-App": "1", "X-Corvane-API": String(CorvaneApiLevel.API) };
  const signIn = kept<unknown>(TOKEN, "");
  if (signIn && typeof signIn === "string") headers["X-Access-Token"] = signIn;

  async function ask(path: string): Promise<Record<string, unknown>> {
    if (answers.over || answers.byPath.has(path)) return {};
    const request = fetch(`api/${path}`, { headers, cache: "no-store", redirect: "manual" });
    const answer = request.then(read).catch(() => null);
    answers.byPath.set(path, answer);
    const json: unknown = await (await answer)?.json();
    return isRecord(json) ? json : {};
  }

  const { authorized, info } = await ask("status");
  if (authorized !== true) return;
  const last = kept<unknown>(lastMap, null);
  const map = last === null && isRecord(info) ? await starterJob(ask, info.sample_map) : last;
  if (typeof map !== "string" || keptText(closingMap + map) !== null) return;
  const { doc } = await ask(`deedmap?path=${encodeURIComponent(map)}`);
  const chain = isRecord(doc) && doc.chain;
  if (chain && typeof chain === "string") void ask(`chain?path=${encodeURIComponent(joinPath(folderOf(map), chain))}`);
}

/** Read while the page has nothing else to do: with its answers at hand, it shows everything in its first frame. */
async function read(answer: Response): Promise<Response | null> {
  if (!answer.ok) return null;
  const json: unknown = await answer.json();
  return Object.assign(answer, { json: async () => json });
}

/** Somebody may have deleted it. */
async function starterJob(
  ask: (path: string) => Promise<Record<string, unknown>>,
  sample: unknown,
): Promise<string | null> {
  const { maps } = await ask("deedmaps");
  const isThere = Array.isArray(maps) && maps.some((map) => isRecord(map) && map.path === sample);
  return isThere ? String(sample) : null;
}
