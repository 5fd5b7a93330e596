import { CorvaneApiLevel } from "./api-level";
import type { ServerInfo } from "./types";

interface Dialogs {
  prompt(options: {
    title: string;
    label: string;
    ok?: string;
    hint?: string;
    maxLength?: number;
  }): Promise<string | null>;
  choose(options: {
    title: string;
    body: string;
    choices: { label: string; value: unknown; primary?: boolean }[];
  }): Promise<unknown>;
}

/** What the page gives the server client: how it asks for a token, and the one wake of a sleeping agent server. */
export interface ServerHooks {
  dialogs?: Dialogs;
  /** Resolves to whether the agent answers again. */
  wake?: ((merroCode: string) => Promise<boolean>) | null;
  waking?: (() => boolean) | null;
}

/** What the page knows of its server. */
export const session = {
  token: "",
  info: null as ServerInfo | null,
  /** A site in front of the server asks for the sign-in that ran out, on a page of its own. */
  siteAsks: false,
  /** When the owner last pressed, typed, scrolled or touched, in milliseconds. */
  lastInput: Number.NEGATIVE_INFINITY,
  hooks: {} as ServerHooks,
};

export function watchInput(): void {
  for (const name of ["pointerdown", "keydown", "wheel", "touchstart"]) {
    globalThis.addEventListener?.(
      name,
      () => {
        session.lastInput = Date.now();
      },
      { capture: true, passive: true },
    );
  }
}

export const sinceInput = (): number => Date.now() - session.lastInput;

/** A person at work keeps the agent's server awake; a page left open alone doesn't. */
const isActive = (): boolean => globalThis.document?.visibilityState === "visible" && sinceInput() < 120_000;

/** A request's header holds no other letters, so a token with one, pasted with a curly quote perhaps, can't be right. */
export const canBeSent = (token: string): boolean => /^[\x20-\x7e\xa0-\xff]*$/.test(token);

export function headersFor(own: Record<string, string> = {}, isJSON = false): Headers {
  const headers = new Headers({ "X-Corvane-App": "1", "X-Corvane-API": String(CorvaneApiLevel.API) });
  for (const [name, value] of Object.entries(own)) headers.set(name, value);
  if (session.token) headers.set("X-Access-Token", session.token);
  if (isActive()) headers.set("X-Corvane-Active", "1");
  if (isJSON) headers.set("Content-Type", "application/json");
  return headers;
}
