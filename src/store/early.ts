import { isRecord, kept, keptHere, keptKeys } from "../base";
import { CorvaneApiLevel } from "./api-level";
import { host } from "./host";
import { patienceFor } from "./patience";

/** The device keeps the sign-in to its server under this name. */
export const TOKEN = "corvane.token";

/**
 * What a start asks its server, asked from the page's head in one request: the answers are there when the page's code is.
 * By the request's path; each is for the very same question, once, and for nothing after a change.
 */
export type EarlyAnswers = Map<string, Promise<Response | null>>;

/** What the page remembers under these names decides what it opens. */
export interface Remembered {
  lastMap: string;
  /** Where a key begins so, with a map's path: its last change may still be on its way. */
  closingMap: string;
}

/** The page's code takes an answer in place of asking. Null where it must ask itself. */
export async function earlyAnswer(path: string): Promise<Response | null> {
  const answers = host().corvaneEarly;
  const answer = answers?.get(path);
  answers?.delete(path); // what is asked again is asked of the server
  return (await answer) ?? null;
}

/** Also for those that are still on their way. */
export function endEarlyAnswers(): void {
  delete host().corvaneEarly;
}

/** Runs in the page's head. The status, and with it the map that will open and its chain. */
export function askEarly({ lastMap, closingMap }: Remembered): void {
  if (!document.querySelector('meta[name="corvane-server"]')) return; // the page keeps its files itself
  const headers: Record<string, string> = { "X-Corvane-App": "1", "X-Corvane-API": String(CorvaneApiLevel.API) };
  const signIn = kept<unknown>(TOKEN, "");
  if (signIn && typeof signIn === "string") headers["X-Access-Token"] = signIn;
  const last = keptHere<unknown>(lastMap, null) ?? "";
  const isSettled = typeof last === "string" && !keptKeys().some((key) => key.startsWith(closingMap + last));
  const query = isSettled ? `?open=${encodeURIComponent(last)}` : "";
  const answers: EarlyAnswers = new Map();
  host().corvaneEarly = answers;

  /**
   * Read at once and as a whole, while the page has nothing else to do: with its answers at hand when its code runs, it
   * shows everything in its first frame.
   */
  async function read(answer: Response): Promise<Response | null> {
    if (!answer.ok) return null;
    const { headers } = answer;
    const json: unknown = await inTime(answer.json(), Number(headers.get("Content-Length")));
    const withJSON = (value: unknown) => Object.assign(new Response(null, { headers }), { json: async () => value });
    const next = isRecord(json) && isRecord(json.next) ? json.next : {};
    for (const [path, value] of Object.entries(next)) answers.set(path, Promise.resolve(withJSON(value)));
    return withJSON(json);
  }

  const line = new AbortController();
  /** `length` is how much there is to come. */
  function inTime<T>(part: Promise<T>, length = 0): Promise<T> {
    const timer = setTimeout(() => line.abort(), patienceFor("status", { length }));
    return part.finally(() => clearTimeout(timer));
  }
  const asked = fetch(`api/status${query}`, { headers, signal: line.signal, cache: "no-store", redirect: "manual" });
  answers.set(
    "status",
    inTime(asked)
      .then(read)
      .catch(() => null),
  );
}
