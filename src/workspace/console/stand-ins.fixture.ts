import type { AutoJob } from "../../agent/types";
import { ApiError } from "../../store";
import { createErrands } from "./chat/asking/errands";
import type { Later } from "./context";
import type { ConsoleHost } from "./types";

const idle = () => {};
const IDLE = new Proxy({}, { get: () => idle });

/** The console's other parts, as far as a test names them. Whatever else is called does nothing. */
export const only = (parts: object): Later =>
  (() => new Proxy(parts, { get: (named, name) => Reflect.get(named, name) ?? IDLE })) as unknown as Later;

/** The messages on their way to a made-up server, which is never asked after them. */
export function errandsTo(apiJSON: unknown) {
  const host = {
    storage: { apiJSON },
    settings: { get: () => [], set: () => false, del: idle },
    edition: {},
    connection: {},
  } as unknown as ConsoleHost;
  return createErrands(host, only({ asking: { connected: () => false }, store: { messages: [] } }));
}

export const jobOf = (fields: Partial<AutoJob> = {}): AutoJob => ({
  id: "j1",
  status: "working",
  n: 0,
  turns: 0,
  ...fields,
});

/** A request that failed, by its status or by what else it tells. */
export const failure = (what: number | Partial<ApiError>, message = "No."): ApiError =>
  new ApiError(message, typeof what === "number" ? { status: what } : what);

/** Answers each request with the next of these; an error is thrown. What was sent is in `sent`. */
export function server(...answers: unknown[]) {
  const sent: [path: string, options?: { json?: unknown }][] = [];
  const apiJSON = async (path: string, options?: object) => {
    sent.push([path, options]);
    const answer = answers.length > 1 ? answers.shift() : answers[0];
    if (answer instanceof Error) throw answer;
    return answer;
  };
  return { apiJSON, sent };
}
