/** What becomes of a request: it comes or doesn't, and its answer comes, is lost with its line, or never comes. */
export type Line = "good" | "cut before" | "cut after" | "swallowed" | "unanswered" | "gateway";

interface Run {
  says: string;
  kind: "turn" | "job";
  isRunning: boolean;
  ended: string;
  /** What its owner told it since it began. */
  told: string[];
}

const WORKS_MS = 40_000;

/** What a run's owner told it last. */
export const lastOf = ({ says, told }: Pick<Run, "says" | "told">): string => told.at(-1) ?? says;

/**
 * Merro's server as far as messages go: it knows each by its id, and begins one run for it. Made before the page: whatever
 * is on its way goes on when that closes.
 */
export function merrosServer(
  lineOf: (route: string) => Line,
  delay: () => number,
  isEndless: (text: string) => boolean,
) {
  const { setTimeout, setInterval } = window;
  const pause = (ms: number, signal?: AbortSignal | null) =>
    new Promise<void>((over, ended) => {
      if (signal?.aborted) ended(signal.reason);
      signal?.addEventListener("abort", () => ended(signal.reason), { once: true });
      if (Number.isFinite(ms)) setTimeout(over, ms);
    });
  const runs = new Map<string, Run>();
  const begun = new Map<string, { id: string; answer: object }>();

  function begin(key: string, kind: Run["kind"], says: string): string {
    const id = `${kind}${runs.size + 1}`;
    runs.set(id, { says, kind, isRunning: false, ended: "", told: [] });
    begun.set(key, { id, answer: { id, n: 0, turns: 0, jobs: [{ id, n: 0, turns: 0 }] } });
    work(runs.get(id)!);
    return id;
  }

  function work(run: Run): void {
    Object.assign(run, { isRunning: true, ended: "" });
    const end = () =>
      run.isRunning && !isEndless(lastOf(run)) && Object.assign(run, { isRunning: false, ended: "done" });
    setTimeout(end, WORKS_MS);
  }

  const recordOf = (id: string, { says, isRunning, ended, told }: Run) => ({
    ...{ id, status: isRunning ? "working" : ended, turns: 1 + told.length, updated: Date.now() / 1000 },
    ...{ project: {}, summary: `Told: ${says}`, events: [] },
  });
  const stop = (id: string) => {
    const run = runs.get(id);
    if (run?.isRunning) Object.assign(run, { isRunning: false, ended: "stopped" });
    return {};
  };

  // biome-ignore lint/suspicious/noExplicitAny: each route knows what it is sent
  type Route = (json: any, query: URLSearchParams, key: string) => unknown;
  const routes: Record<string, Route> = {
    "GET health": () => ({ ok: true }),
    "GET jobs": () => ({
      jobs: [...runs].filter(([, { kind }]) => kind === "job").map(([id, run]) => recordOf(id, run)),
    }),
    "GET job": (_, query) => recordOf(query.get("id")!, runs.get(query.get("id")!)!),
    "GET chat/turn": (_, query) => {
      const key = query.get("key");
      const { id } = (key && begun.get(key)) || {};
      const run = runs.get(id ?? query.get("id") ?? "");
      if (key) return { key, ...(run?.kind === "turn" && { id }), jobs: run?.kind === "job" ? [id] : [] };
      return { running: run!.isRunning, ended: run!.ended, content: `Told: ${run!.says}` };
    },
    "POST chat": ({ messages }, _, key) => {
      const id = begun.get(key)?.id ?? begin(key, "turn", messages.at(-1).content.split("\n")[0]);
      return stream(id, runs.get(id)!, setInterval);
    },
    "POST jobs": ({ jobs }, _, key) => {
      if (!begun.has(key)) begin(key, "job", jobs[0].message.split("\n")[0]!);
      return begun.get(key)!.answer;
    },
    "POST job/reply": ({ id, message }, _, key) => {
      const run = runs.get(id)!;
      if (!begun.has(key)) {
        begun.set(key, { id, answer: { id, n: 0, turns: run.told.length } });
        run.told.push(message.split("\n")[0]);
        work(run);
      }
      return begun.get(key)!.answer;
    },
    "POST job/stop": ({ id }) => stop(id),
    "POST chat/stop": ({ id }) => stop(id),
  };

  async function answer(path: string, { method = "GET", body, headers, signal }: RequestInit): Promise<Response> {
    const address = new URL(path, "http://merro/");
    const route = `${method} ${address.pathname.replace("/api/", "")}`;
    const line = routes[route] ? lineOf(route) : "good";
    await pause(delay(), signal);
    if (line === "cut before") throw new TypeError("Failed to fetch");
    if (line === "swallowed") return pause(Number.POSITIVE_INFINITY, signal) as Promise<never>;
    const key = (headers as Headers).get("Idempotency-Key") ?? "";
    const given = routes[route]?.(body ? JSON.parse(String(body)) : null, address.searchParams, key);
    await pause(delay(), signal);
    if (line === "cut after") throw new TypeError("Failed to fetch");
    if (line === "unanswered") return pause(Number.POSITIVE_INFINITY, signal) as Promise<never>;
    if (line === "gateway") return new Response("<html>", { status: 502 });
    return given instanceof Response ? given : Response.json(given ?? {});
  }

  return { runs, answer };
}

/** Ends with its run, or says nothing any more from then on. */
function stream(id: string, run: Run, setInterval: Window["setInterval"]): Response {
  const said = (chunk: object) => new TextEncoder().encode(`data: ${JSON.stringify(chunk)}\n\n`);
  const body = new ReadableStream<Uint8Array>({
    start(line) {
      line.enqueue(said({ corvane_turn: { id } }));
      const look = setInterval(() => {
        if (run.isRunning) return;
        clearInterval(look);
        try {
          if (run.ended === "done") line.enqueue(said({ choices: [{ delta: { content: `Told: ${run.says}` } }] }));
          if (run.ended === "done") line.enqueue(new TextEncoder().encode("data: [DONE]\n\n"));
          line.close();
        } catch {
          // Nobody listens any more.
        }
      }, 1000);
    },
  });
  return new Response(body, { headers: { "Content-Type": "text/event-stream" } });
}
