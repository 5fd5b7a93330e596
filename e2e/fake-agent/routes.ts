/*
 * Ties a method and a path below `/api/` to a handler, which gets the agent, what was asked and
 * the response. What a handler returns becomes the JSON reply, while the chat's own route passes
 * the response on to `agent.turns`. State is kept on the agent, so what one request sets, such as
 * a task or a job's Auto switch, is there for the next.
 */
import { type Agent, Answer, type Asked, type Route } from "./agent";
import { BROWSER_ROUTES } from "./browser-routes";
import { costs, spend, workers } from "./monitors";
import { once } from "./runs";
import { SOURCE_ROUTES } from "./sources";
import { session, sessions, turnWork } from "./trainer";

/** Every route of the agent that the stand-in knows. Any other is the firm's server's own. */
export const ROUTES: Readonly<Record<string, Route>> = {
  "GET health": ({ health }) => health,

  // The chat
  "POST chat": async (agent, asked, response) => {
    const { json } = asked;
    // A request that already has a turn doesn't begin a second one, so sending it again leads back
    // to the first.
    const before = agent.runs.of(asked)?.turn;
    if (before) return agent.turns.name(before, response); // the page asks for the rest
    // Set before the reply begins, so that `GET chat/task` finds the task while the turn still
    // runs.
    if (json.task) agent.tasks.set(placeOf(json.project?.map, json.conversation), json.task);
    await agent.turns.answer(response, (turn) => agent.runs.began(asked, { turn }));
    agent.sources.ended(json.task, json.task_ref);
  },
  "POST chat/stop": ({ turns }, { json }) => turns.stop(String(json.id)) ?? {},
  "GET chat/turn": ({ turns, runs }, { query }) =>
    (query.has("key") ? runs.record(query.get("key")!) : turns.record(query.get("id") ?? "")) ?? GONE,
  "GET chat/task": ({ tasks }, { query }) => ({
    task: tasks.get(placeOf(query.get("map"), query.get("conversation"))) ?? null,
  }),
  "POST chat/task": ({ tasks }, { json }) => {
    tasks.delete(placeOf(json.map, json.conversation));
    return {};
  },
  "GET chatlog": ({ log }, { query }) => ({ messages: log.lines(query.get("map") ?? "") }),
  "POST chatlog": ({ log }, { json }) => {
    // The log keeps the first line for an id, so posting the same lines again adds nothing.
    for (const line of json.messages) log.add(json.map, line);
    return {};
  },
  "POST upload": ({ uploads }, { query, bytes }) => {
    const name = query.get("name") ?? "file";
    uploads.set(name, bytes);
    return { name, size: bytes.length, path: `/uploads/${name}` };
  },

  // Auto jobs
  "GET jobs": ({ jobs }) => ({ jobs: jobs.list(), parallel: 3 }),
  "POST jobs": once(({ jobs }, { json }) => ({ jobs: json.jobs.map((job: object) => jobs.start(job)) })),
  "GET job": ({ jobs }, { query }) => jobs.look(query.get("id") ?? "", Number(query.get("after"))) ?? GONE,
  "POST job/reply": once(carryOn),
  "POST job/continue": once(carryOn),
  "POST job/checkpoint": once(carryOn),
  "POST job/stop": ({ jobs }, { json }) => jobs.stop(String(json.id)) ?? GONE,
  "POST job/auto": ({ jobs }, { json }) => {
    const job = jobs.all.get(json.id);
    if (!job) return GONE;
    // The request says whether Auto is on; the record keeps the opposite.
    job.record.auto_off = !json.auto;
    return {};
  },
  "POST job/retry-source": ({ jobs }, { json }) => {
    const record = jobs.all.get(json.id)?.record;
    if (!record) return GONE;
    // Only takes the source off the job's list. The job isn't played again; `open` tells the page
    // whether it is still queued or working.
    record.sources_down = (record.sources_down ?? []).filter(({ id }) => id !== json.source);
    const { status, sources_down } = record;
    return { open: status === "queued" || status === "working", status, sources_down };
  },
  "GET jobs/settings": ({ jobs }) => ({ auto_new: jobs.autoNew }),
  "POST jobs/settings": ({ jobs }, { json }) => {
    jobs.autoNew = json.auto_new;
    return { auto_new: jobs.autoNew };
  },

  // What the agent's windows ask
  "GET costs": costs,
  "GET workers": workers,
  "GET trainer/work": forTrainer(turnWork),
  "GET trainer/merro/sessions": forTrainer(sessions),
  "GET trainer/merro/session": forTrainer(session),
  "GET trainer/spend": forTrainer(spend),

  ...BROWSER_ROUTES,
  ...SOURCE_ROUTES,
};

/**
 * Stands below the table, which works because the handlers reach for it only when a request comes.
 */
const GONE = new Answer(404, { error: "There is no such thing here any more." });

/**
 * With `||`, an empty `map` counts as missing too, and the conversation names the place. Setting,
 * reading and deleting a task must all go through here to meet at the same key.
 */
const placeOf = (map?: string | null, conversation?: string | null): string => map || conversation || "";

/**
 * Serves a reply, Continue and a checkpoint alike, taking the message or else the choice. The Auto
 * switch changes only if the request has `chat`, and does so first, because `jobs.carryOn` may
 * start the next play at once.
 */
function carryOn({ jobs }: Agent, { json }: Asked): unknown {
  const job = jobs.all.get(json.id);
  if (job && json.chat) job.record.auto_off = !json.auto;
  return jobs.carryOn(String(json.id), json.message ?? json.choice) ?? GONE;
}

/** Only a trainer's server has these. */
function forTrainer(route: Route): Route {
  // Asked at each request, not when the table is built, since the one table serves agents of both
  // editions.
  return (agent, asked, response) => (agent.isTrainer ? route(agent, asked, response) : GONE);
}
