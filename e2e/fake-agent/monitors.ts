/*
 * Builds the replies for three windows by mixing fixed sample figures with the agent's own turns
 * and jobs. The functions only read that state, so each request shows what has been played up to
 * then. Times are epoch seconds, counted back from `now()` where a made-up one is needed.
 */
import type { Agent } from "./agent";
import { now } from "./beats";

// What the Costs, Workers and Spend windows are told, from what the stand-in did; `agent.answers` replaces any of it.

const TOKENS = { in: 1200, cached: 48_000, written: 900, out: 640 };

/**
 * Auto jobs come before the chat's replies in the one list. `jobs.list()` is already newest first,
 * while the replies are turned round here. A reply that has said nothing yet counts as started
 * now, and a failed job is the one case that isn't charged.
 */
export function costs({ turns, jobs }: Agent) {
  const replies = [...turns.all.values()].map(({ said, running }) => ({
    title: "",
    kind: "chat",
    started: said[0]?.t ?? now(),
    status: running ? "working" : "done",
    running,
    charged: true,
  }));
  const auto = jobs.list().map(({ title, status, updated }) => ({
    title,
    kind: "auto",
    started: updated,
    status,
    running: status === "working",
    charged: status !== "failed",
  }));
  const all = [...auto, ...replies.reverse()];
  return { available: true, updated: now(), period: { jobs: all.length, since: now() - 86_400 }, jobs: all };
}

/**
 * Only `merro` follows the agent, with an entry for each job that is working; a queued one is left
 * out. The helpers, queue and counts are fixed, so the window has a busy helper and an idle one to
 * show even when no job runs.
 */
export function workers({ jobs }: Agent) {
  const working = jobs.list().filter(({ status }) => status === "working");
  return {
    generated_at: now(),
    installed: true,
    configured: true,
    merro: working.map(({ title, updated }) => ({
      title,
      since: updated,
      step: { text: "Searching the registry", kind: "search" },
    })),
    helpers: [
      {
        id: "w1",
        name: "Helper 1",
        state: "running",
        doing: { kind: "fetch", book_page: "1519/222", job_title: "Wescombe Cove", attempts: 1, lease_left_s: 90 },
        fetched: 4,
        read: 3,
        filed: 2,
        trail: ["locate", "fetch", "read", "pause"],
      },
      { id: "w2", name: "Helper 2", state: "ready", fetched: 0, read: 0, filed: 0, trail: [] },
    ],
    available: 2,
    registered: 2,
    dispatcher: { alive: true, age_s: 3 },
    queued: 1,
    queue: [{ kind: "read", book_page: "1519/222", job_title: "Wescombe Cove", mark: "resume", wait_s: 20 }],
    counts: { working: 1, done: 9, ruled_out: 1, held: 0, failed: 0 },
    projects: [{ key: "p1", title: "Wescombe Cove" }],
    jobs: [{ job_id: "SH3-14", title: "Map 3 Lot 14", started: now() - 600 }],
  };
}

/**
 * `turns` has two meanings here: the agent's chat turns outside, and a job's own count of turns
 * inside the callbacks over jobs. Seconds come from the last update: a job changed 30 seconds ago
 * shows 30, and one without `updated` shows 0.
 */
export function spend({ turns, jobs }: Agent) {
  const working = jobs.list().filter(({ status }) => status === "working");
  return {
    generated_at: now(),
    dollars: true,
    notes: [],
    now: working.map(({ title, turns: turn, updated = now() }) => ({
      kind: "auto",
      label: title,
      turn,
      this_project: true,
      seconds: now() - updated,
      usd: 0.12,
      tokens: TOKENS,
      requests: 4,
    })),
    today: { usd: 3.4, requests: 120, tokens: TOKENS, since: now() - 40_000 },
    project: { usd: 1.2, turns: turns.all.size, tokens: TOKENS, unpriced: 0 },
    jobs: jobs.list().map(({ title, status, turns }) => ({
      title,
      status,
      turns,
      tokens: TOKENS,
      usd: 0.8,
      this_project: true,
    })),
    recent: [...turns.all.values()].reverse().map(({ id, said, ended }) => ({
      started: said[0]?.t,
      kind: "chat",
      label: `Reply ${id}`,
      ended,
      seconds: 12,
      tokens: TOKENS,
      usd: 0.05,
      this_project: true,
    })),
  };
}
