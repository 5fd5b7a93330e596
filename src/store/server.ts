import { CorvaneApiLevel, level } from "./api-level";
import { viaShell } from "./host";
import { detect, signInHere } from "./server-detect";
import { isRead, send } from "./server-send";
import { session, sinceInput } from "./server-session";
import { type Api, ApiError, type ApiJSON, type ApiOptions, NEVER_ARRIVED, type ServerInfo } from "./types";

const WAKING = "Merro is waking up. Corvane carries on with what you asked first; do this again once Merro is ready.";

/**
 * One storage call to the server. A change the owner just made that finds the agent's server asleep wakes it, and is
 * sent once more.
 */
const api: Api = async (path, given = {}) => {
  const options = stops(path) && !given.wake ? { ...given, noWake: true } : given;
  const sinceOwner = sinceInput();
  const reading = isRead((options.method ?? "GET").toUpperCase(), path);
  if (viaShell() && !reading && !options.again && session.hooks.waking?.()) {
    throw new ApiError(WAKING, { offline: true, waking: true, merroCode: "waking" });
  }
  try {
    return await send(path, options);
  } catch (error) {
    const ownerActed = options.wake || (!reading && sinceOwner < 60_000);
    const { wake } = session.hooks;
    if (!wake || !ownerActed || !mayRetry(error, reading, options)) throw error;
    const awake = await wake(error.merroCode ?? "").catch(() => false);
    if (!awake) throw error;
    return send(path, { ...options, again: true });
  }
};

const stops = (path: string): boolean => /^(job|browser)\/stop(\?|$)/.test(path);

function mayRetry(error: unknown, reading: boolean, { noWake, again, signal }: ApiOptions): error is ApiError {
  if (!(error instanceof ApiError) || !error.offline || !viaShell()) return false;
  return !noWake && !again && !signal?.aborted && (reading || NEVER_ARRIVED.has(error.merroCode ?? ""));
}

const apiJSON: ApiJSON = async (path, options) => (await api(path, options)).json();

/** The page's link to the server that served it, or through the desktop shell to the agent's. */
export const ServerApi = {
  detect,
  signInHere,
  api,
  apiJSON,
  API: CorvaneApiLevel.API,
  hooks: session.hooks,
  get viaShell(): boolean {
    return viaShell();
  },
  get level(): typeof level {
    return { ...level };
  },
  get siteAsks(): boolean {
    return session.siteAsks;
  },
  get token(): string {
    return session.token;
  },
  get info(): ServerInfo | null {
    return session.info;
  },
};
