import { within } from "../../base";
import type { AgentStatus, ConnectAnswer, Refusal, ShellAnswer, ShellRequest } from "../../base/types";
import type { Handle } from "../bridge/requests";
import type { HubClientInstance } from "./hub-client";

const WORDS = 300;
const AGENTS_MS = 20_000;
const SIGNED_OUT = { error: "signed-out", say: "Sign in to use Merro." };

const text = (value: unknown): string => (value === undefined || value === null ? "" : String(value));
const words = (value: unknown): string => text(value).slice(0, WORDS);

interface LinkDeps {
  handle: Handle;
  /** Made on first need; null without a device's key. */
  hub(): HubClientInstance | null;
  /** Tells the page of each step while it connects. */
  tell(step: { state: string; say: string }): void;
  /** The owner's own browser goes with the agent, where it was made. */
  leaveBrowser(): Promise<void>;
}

/** The page's side of working with the agent: it names a route and gets plain words, never an address or a session. */
export function createLink({ handle, hub, tell, leaveBrowser }: LinkDeps) {
  let link: { agent: string; name: string } | null = null;
  let leaves = 0;
  let newest = 0; // the last connect that was asked for decides which agent is in use

  async function connect(asked: unknown): Promise<ConnectAnswer> {
    const client = hub();
    if (!client) return { state: "signed-out" };
    const isId = typeof asked === "string" && /^[\w-]{1,64}$/.test(asked);
    const agent = isId ? asked : (link?.agent ?? null);
    const before = leaves;
    const mine = ++newest;
    const isOver = () => before !== leaves || mine !== newest;
    const say = (state: string, said?: string) => tell({ state: text(state), say: words(said) });
    const answer = await client
      .connect(agent, { say, hasLeft: isOver })
      .catch(() => ({ state: "unreachable" }) as const);
    if (answer.state === "ready" && "agent" in answer) {
      const found = text(answer.agent);
      if (isOver()) {
        if (found !== link?.agent) client.close(found); // the owner left, or chose another, while it was starting
        return { state: "signed-out" };
      }
      const same = link?.agent === found;
      if (link && !same) client.close(link.agent);
      link = { agent: found, name: text(answer.name) };
      return { state: "ready", name: link.name, same };
    }
    if (answer.state === "choose" && "agents" in answer) {
      const agents = (answer.agents ?? []).map(({ id, name, state }) => ({
        id: text(id),
        name: text(name),
        state: text(state),
      }));
      return { state: "choose", agents };
    }
    const said = "say" in answer ? words(answer.say) : "";
    return { state: text(answer.state), ...(said && { say: said }) };
  }

  async function status(): Promise<AgentStatus> {
    const client = hub();
    if (!client) return { error: "signed-out" };
    if (!link) return { error: "none" };
    const { name } = link;
    const answer = await client.status(link.agent).catch(() => ({ error: "unreachable" }) as const);
    if (answer.error) {
      const { error, hub: isHub, say } = answer as Refusal & { hub?: boolean };
      return { error: text(error), hub: isHub === true, say: words(say) };
    }
    const { agent = {}, me, session } = answer as Awaited<ReturnType<HubClientInstance["status"]>>;
    const { state, reason, since, eta, asOf, idleSince, idleStopAfter } = agent;
    return {
      name,
      state: text(state),
      reason: text(reason),
      since,
      eta: text(eta),
      asOf,
      idleSince,
      idleStopAfter,
      me: { name: text(me?.name) },
      until: session?.open ? Number(session.expires) || 0 : 0,
      ended: session !== undefined && session !== null && !session.open,
    };
  }

  async function stop(job: unknown): Promise<{ held?: boolean } & Refusal> {
    const client = hub();
    if (!client || !link) return SIGNED_OUT;
    const now = Math.floor(Date.now() / 1000);
    const answer = await client.stop(link.agent, text(job), now).catch(() => ({ error: "unreachable" }) as Refusal);
    if ("held" in answer && answer.held === true) return { held: true };
    return { error: text(answer.error) || "refused", say: words(answer.say) };
  }

  async function leave(): Promise<void> {
    leaves++;
    if (link) hub()?.close(link.agent);
    link = null;
    await leaveBrowser();
  }

  /** One word for the page: may it sign in, and does this copy need an update first? */
  async function oneWord(): Promise<{ state: string }> {
    const client = hub();
    if (!client) return { state: "signed-out" };
    const unreachable: Refusal & { update?: boolean } = { error: "unreachable" };
    const { error, update } = await within(AGENTS_MS, () => client.agents()).catch(() => unreachable);
    const isOld = !!error && error !== "signed-out" && client.updateNeeded();
    if (error === "update" || update === true || isOld) return { state: "update" };
    if (!error) return { state: "ready" };
    return { state: error === "signed-out" ? "signed-out" : "unavailable" };
  }

  /** One request to the agent in use; `shell` opens the routes that are the app's own. */
  async function toMerro(request: ShellRequest, options?: { shell?: boolean }): Promise<ShellAnswer> {
    const client = hub();
    return client && link ? client.request(link.agent, request, options) : SIGNED_OUT;
  }

  handle("merro-connect", connect);
  handle("merro-status", status);
  handle("merro-stop", stop);
  handle("merro-leave", leave);
  handle("merro", oneWord);
  handle("merro-request", (request: ShellRequest) => toMerro(request));
  handle("merro-read", (stream: unknown) => hub()?.read(text(stream)) ?? { done: true });
  handle("merro-piece", (upload: unknown, piece: unknown) =>
    hub()?.piece(text(upload), piece instanceof Uint8Array ? piece : null),
  );
  handle("merro-cancel", (stream: unknown) => hub()?.cancel(text(stream)));

  return {
    toMerro,
    /** The agent whose session is open now, as the page is told. */
    merro: () => (link && hub()?.has(link.agent) ? { name: link.name, agent: link.agent } : null),
    ready: () => link !== null && hub() !== null,
    agent: () => link?.agent ?? null,
    /** A new page reads none of the old one's replies, and waits for none of its connects. */
    endStreams() {
      newest++; // what the old page asked for isn't the new one's wish
      hub()?.cancelAll();
    },
  };
}
