import { MerroChat } from "../../../agent/replies";
import type { ReplyMessage } from "../../../agent/types";
import { pause } from "../../../base";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ReplyActions } from "./parts";
import { createSiteSetup } from "./sites";

const BETWEEN_MS = 450;

type Args = Record<string, unknown>;
/** Gives the words for what it did, if there is anything to say. */
type Action = (args: Args, reply: ReplyMessage) => string | undefined | Promise<string | undefined>;

/**
 * The few things that a reply can have done: each opens something or asks the owner. Nothing here changes the project,
 * or what the owner looks at in a window.
 */
export function createActions(host: ConsoleHost, later: Later): ReplyActions {
  const { map, chain, manager, edition, toast } = host;
  const sites = createSiteSetup(host, later);

  const MERRO_ACTIONS: ReadonlyMap<string, Action> = new Map<string, Action>([
    ["map.open", ({ path }, reply) => openMap(path, reply)],
    ["window.open", ({ window }) => openWindow(window)],
    ["project.reload", reload],
    ["site.setup", (args, reply) => void (edition.BROWSER && sites.ask(args, reply))],
  ]);

  /** Opened while the reply came, it isn't opened again: by now the owner may have gone elsewhere. */
  async function openMap(path: unknown, reply: ReplyMessage): Promise<string | undefined> {
    const { opened } = reply;
    if (typeof path !== "string" || !path || path === map.path) return;
    if (opened?.includes(path) && !notOpened.has(path)) return;
    return (await openFor(reply, path)) ? "opened a project" : undefined;
  }

  /** The project where each reply found the owner, or took them last. */
  const places = new WeakMap<ReplyMessage, string>();
  let opening = 0;

  /** At the page's start it may be a moment until a project is open. */
  function notePlace(reply: ReplyMessage): void {
    if (map.path && !places.has(reply)) places.set(reply, map.path);
  }

  /** Once the owner has gone elsewhere themselves, the reply takes them nowhere any more. */
  async function openFor(reply: ReplyMessage, path: string): Promise<boolean> {
    notePlace(reply);
    if (!opening && map.path && places.get(reply) !== map.path) return false;
    opening++;
    const isOpen = await later().following.openFromReply(path);
    opening--;
    if (isOpen && map.path) places.set(reply, map.path);
    return isOpen;
  }

  function openWindow(id: unknown): string | undefined {
    const windows = ["map", "doc", "chain", "flow", ...(edition.BROWSER ? ["web"] : [])];
    if (typeof id !== "string" || !windows.includes(id)) return;
    manager.open(id);
    return `opened the ${id} window`;
  }

  async function reload(): Promise<string> {
    await chain.reload();
    await map.refresh();
    return "reloaded the project";
  }

  async function runMerroActions(reply: ReplyMessage): Promise<void> {
    if (reply.actionsRun || !reply.content) return;
    reply.actionsRun = true;
    notePlace(reply);
    const done: string[] = [];
    for (const { action, args } of MerroChat.actions(reply.content).slice(reply.actionsDone)) {
      const run = MERRO_ACTIONS.get(action);
      if (!run) continue;
      try {
        const words = await run(args, reply);
        if (words) done.push(words);
      } catch {
        // What can't be opened isn't there to be told of either, and the others still run.
      }
      await pause(BETWEEN_MS);
    }
    if (done.length) toast(`Merro ${done.join(", ")}.`);
  }

  /** The maps that couldn't be opened yet while a reply came. */
  const notOpened = new Set<string>();
  /** How much of each streaming reply has been looked through. */
  const looked = new WeakMap<ReplyMessage, number>();

  function openEarly(reply: ReplyMessage): void {
    const { content } = reply;
    notePlace(reply);
    const end = content.lastIndexOf("\n") + 1;
    const from = looked.get(reply) ?? 0;
    if (end <= from) return;
    looked.set(reply, end);
    if (!content.slice(from, end).includes("CORVANE:")) return;
    for (const { action, args } of MerroChat.actions(content.slice(0, end))) {
      const { path } = args;
      if (action !== "map.open" || typeof path !== "string" || !path.endsWith(".deedmap")) continue;
      reply.opened ??= [];
      if (reply.opened.includes(path)) continue;
      reply.opened.push(path);
      if (path !== map.path) void openForJob(reply, path);
    }
  }

  async function openForJob(reply: ReplyMessage, path: string): Promise<void> {
    notOpened.add(path);
    if (!(await openFor(reply, path))) return;
    notOpened.delete(path);
    toast("Merro opened the project for this job: watch it fill as it works.");
  }

  return { runMerroActions: (reply) => void runMerroActions(reply), openEarly, placed: sites.placed };
}
