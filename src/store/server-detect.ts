import { answeredWithin, atRest, isRecord, keepText, keptText, pause } from "../base";
import { CorvaneApiLevel, sayLevel } from "./api-level";
import { earlyAnswer, endEarlyAnswers, TOKEN } from "./early";
import { viaShell } from "./host";
import { patienceFor } from "./patience";
import { send } from "./server-send";
import { canBeSent, session, watchInput } from "./server-session";
import type { ServerInfo } from "./types";
import { watchLevels } from "./update-bar";

interface Status {
  version: string;
  authorized: boolean;
  auth_required?: boolean;
  api?: unknown;
  oldest_api?: unknown;
  /** What "next/info" answers, where the server sends it along. */
  info?: unknown;
}

const REASONS = {
  "": "",
  wrong: "That token wasn't accepted. ",
  saved: "Your saved sign-in is no longer accepted. ",
  unreachable:
    "Corvane couldn't be reached just now, so the token wasn't checked. If the connection timed out, open it again, then sign in. ",
};
type Reason = keyof typeof REASONS;

/** Finds the server and signs in to it. Null when there is none: the page then keeps the files itself. */
export async function detect(): Promise<ServerInfo | null> {
  if (globalThis.location?.protocol === "file:") return null;
  void atRest().then(endEarlyAnswers);
  watchInput();
  watchLevels();
  session.token = keptToken();
  const first = await askPatiently(askStatus);
  if (!first) return null;
  const status = await signIn(first);
  if (!status) return null;
  if (session.token) keepText(TOKEN, JSON.stringify(session.token));
  globalThis.document?.documentElement.classList.remove("corvane-locked");
  compareLevels(status);
  session.info = isRecord(status.info) ? (status.info as unknown as ServerInfo) : await askPatiently(askInfo);
  return session.info;
}

/** Signs in again in a page that stays as it is, whatever is typed in it. False where the user thinks better of it. */
export async function signInHere(): Promise<boolean> {
  session.token = keptToken() || session.token; // another tab may have signed in meanwhile
  const status = await signIn(await askStatus(), true);
  if (!status) return false;
  keepText(TOKEN, JSON.stringify(session.token));
  session.info = (await askInfo()) ?? session.info;
  return true;
}

async function signIn(first: Status | null, mayLeave = false): Promise<Status | null> {
  let status = first;
  let reason: Reason = status ? "" : "unreachable";
  if (status && refuses(status) && session.token) {
    keepText(TOKEN, null);
    reason = "saved";
  }
  while (!status || refuses(status)) {
    const token = await askToken(reason, mayLeave);
    if (token === null) return null;
    session.token = token;
    status = await askStatus();
    if (!status && !isServed()) return null;
    reason = !status ? "unreachable" : refuses(status) ? "wrong" : "";
  }
  return status;
}

const refuses = (status: Status): boolean => Boolean(status.auth_required) && !status.authorized;

/** The server that served this page marked it. Such a page waits for its server rather than work without it. */
const isServed = (): boolean => Boolean(globalThis.document?.querySelector('meta[name="corvane-server"]'));

function compareLevels({ api, oldest_api: oldest }: Status): void {
  if (Number.isInteger(oldest) && (oldest as number) > CorvaneApiLevel.API) sayLevel("old");
  else if (Number.isInteger(api) && (api as number) > CorvaneApiLevel.API) sayLevel("updated");
}

function keptToken(): string {
  try {
    const kept: unknown = JSON.parse(keptText(TOKEN) ?? '""');
    return typeof kept === "string" && canBeSent(kept) ? kept : "";
  } catch {
    return "";
  }
}

async function askStatus(): Promise<Status | null> {
  const headers = new Headers({ "X-Corvane-App": "1", "X-Corvane-API": String(CorvaneApiLevel.API) });
  if (session.token) headers.set("X-Access-Token", session.token);
  const ask = (signal: AbortSignal) => fetch("api/status", { headers, signal, cache: "no-store" });
  try {
    const answer = viaShell()
      ? await (await import("./server-shell")).askShell("status", { headers })
      : ((await earlyAnswer("status")) ?? (await answeredWithin(patienceFor("status"), ask)));
    if (!answer.ok || !answer.headers.get("Content-Type")?.includes("json")) return null;
    const status: unknown = await answer.json();
    const counts = isRecord(status) && typeof status.version === "string" && typeof status.authorized === "boolean";
    return counts ? (status as unknown as Status) : null;
  } catch {
    return null; // no answer is an answer here: there may be no server at all
  }
}

async function askInfo(): Promise<ServerInfo | null> {
  try {
    return await (await send("next/info", {})).json();
  } catch {
    return null;
  }
}

const WAITS_MS = [400, 800, 1600, 3200];

async function askPatiently<T>(ask: () => Promise<T | null>): Promise<T | null> {
  for (;;) {
    for (const delayMs of [0, ...WAITS_MS]) {
      if (delayMs) await pause(delayMs);
      const answer = await ask();
      if (answer || !isServed()) return answer;
    }
    await sayUnreachable();
  }
}

async function sayUnreachable(): Promise<void> {
  const { dialogs } = session.hooks;
  if (!dialogs) return pause(5000);
  await dialogs.choose({
    title: "Can't reach the Corvane server",
    body: "Corvane couldn't reach its server just now. Your projects are on the server, so Corvane waits for it rather than work without it.",
    choices: [{ label: "Try again", value: true, primary: true }],
  });
}

/** Asks until something is entered: as the page starts, there is no way past the sign-in without a token. */
async function askToken(reason: Reason, mayLeave: boolean): Promise<string | null> {
  for (let why = reason; ; ) {
    const { dialogs } = session.hooks;
    if (!dialogs) throw new Error("This Corvane server wants an access token, and nothing here can ask for it.");
    const entered = await dialogs.prompt({
      title: "Sign in to Corvane",
      label: "Access token",
      ok: "Sign in",
      maxLength: 400,
      hint: `${REASONS[why]}Enter this server's Corvane access token. You only need to do this once in this browser.`,
    });
    if (entered === null && mayLeave) return null;
    const token = entered?.trim();
    if (token && canBeSent(token)) return token;
    why = token ? "wrong" : "";
  }
}
