import { MerroChat } from "../../../agent";
import type { ReplyMessage } from "../../../agent/types";
import type { Later } from "../context";
import type { ConsoleHost, LiveReply, UserMessage } from "../types";
import { createEnding } from "./ending";
import { createFresh } from "./fresh";
import { hearLeaving } from "./leaving";
import { withoutUnsent } from "./not-sent";
import type { Asking, AskOptions } from "./parts";
import { NO_PROJECT } from "./project-lines";
import { createSendButton } from "./send-button";
import { conversation, hasContext, userContent } from "./sent-text";
import { chatId } from "./server-log";
import { createTurns } from "./turn";
import { createUploads } from "./upload";
import { orStopped, pause } from "./waits";

/** A message to a job waits no longer than this for the list of those that there are. */
const LISTED_WITHIN_MS = 10_000;

/** One message on its way, and its reply. */
interface Ask {
  user: UserMessage;
  live: LiveReply;
  files: readonly File[];
  options: AskOptions;
  /** The chat's last job, where the message may go to it. */
  previous: ReplyMessage | null;
  /** The map that it is about. */
  map: string | null;
}

interface Project {
  chain?: string;
  map?: string;
}

/** The one road of every question to the agent, from the press to the reply's end. */
export function createAsking(host: ConsoleHost, later: Later): Asking {
  const { storage, map, chain, edition, toast } = host;
  const stays = hearLeaving();
  const state: Pick<Asking, "live" | "answering" | "sentAt"> = {
    live: null,
    answering: false,
    sentAt: Number.NEGATIVE_INFINITY,
  };
  const button = createSendButton(host, state, later);
  const uploads = createUploads(host, stays);
  const turns = createTurns(host, later);
  const { toItsEnd, resume } = createEnding(state, { ...button, ...turns, connected, stays }, later);

  function connected(): boolean {
    return edition.MERRO && storage.server !== null && !later().connection.isAbsent;
  }

  const agentAnswers = (): boolean => connected() && later().connection.merroState.state !== "none";

  async function canAsk(): Promise<boolean> {
    await storage.init();
    if (connected() && !agentAnswers()) await later().connection.checkMerro();
    return connected(); // also while the agent is being woken: the message then waits for it
  }

  async function askMerro(text: string, files: readonly File[] = [], options: AskOptions = {}): Promise<void> {
    const ask = begin(text, files, options);
    await toItsEnd(ask.live, () => send(ask), {
      cancelled: () => takeBack(ask),
      notSent: () => !options.press && !options.shown && later().form.giveBack(text, files),
    });
  }

  /** Nothing here waits: whoever called finds the new reply live. */
  function begin(text: string, files: readonly File[], options: AskOptions): Ask {
    const { jobLine, auto, progress, notices, store, log } = later();
    const mayBeJob = connected() && !options.fresh;
    const last = mayBeJob ? jobLine.lastJob() : null;
    const isForLast = last !== null && (last.job?.status === "waiting" || !!options.press);
    const starting = mayBeJob && (auto.autoOn || isForLast);

    const user = messageOf(text, files, options);
    const msg: ReplyMessage = { role: "merro", id: chatId(), content: "", at: Date.now(), streaming: true };
    if (starting) msg.toJob = true;
    progress.progBegin(msg);
    notices.ask();
    store.messages = [...withoutUnsent(store.messages, text), user, msg];
    const previous = starting ? last : null;
    const live = { msg, ctrl: new AbortController(), starting, previous: previous?.job };
    state.live = live;
    state.sentAt = performance.now();
    button.showSend();
    log.renderNews();
    store.saveChat(starting); // a job's message may still be taken back: the server hears of it later
    return { user, live, files, options, previous, map: aboutOf(previous, options) };
  }

  /**
   * A job without a project keeps its chat on screen also while another project is open on the map. What is written
   * under its question answers it, and begins nothing on that project.
   */
  function aboutOf(previous: ReplyMessage | null, { press }: AskOptions): string | null {
    const answers = !press && !later().store.chatAt && previous?.job?.status === "waiting";
    return answers ? previous.job!.map || null : map.path;
  }

  async function send(ask: Ask): Promise<void> {
    const { user, live, files } = ask;
    const { signal } = live.ctrl;
    const { taken, refused } = await uploads.uploadAll(files, signal);
    // Of a message that was nothing but files, their names stay: what else would the chat show of it?
    if (taken.length || user.text.trim()) user.files = taken.length ? taken.map(({ name }) => name) : undefined;
    user.attachments = taken.length ? taken : undefined;
    live.sentAt = Date.now();
    signal.throwIfAborted();
    if (refused && !taken.length && !user.text.trim()) throw new Error(refused);
    const project = await projectOf(ask);
    if (live.starting && (await sendToJob(ask, project))) return;
    await sendToChat(ask, project);
  }

  /**
   * The project that the message is about, and its lines. A map opens before its chain has been read, and until then
   * the former project's chain is open. And by now the owner may have opened another project.
   */
  async function projectOf({ user, live, map: pressed }: Ask): Promise<Project> {
    await orStopped(chain.done(), live.ctrl.signal);
    const isOpen = map.path === pressed || map.path === later().store.chatAt;
    if (!user.fresh && !hasContext(user.text)) {
      user.context = isOpen ? later().project.projectContext().join("\n") : pressed ? `Map: ${pressed}` : NO_PROJECT;
    }
    if (!isOpen) return pressed ? { map: pressed } : {};
    return { chain: chain.path ?? undefined, map: map.path ?? undefined };
  }

  /** False when it is a plain chat turn after all. */
  async function sendToJob({ user, live, options, previous }: Ask, project: Project): Promise<boolean> {
    const { jobs, auto, store, follower, following, taskStrip } = later();
    const { msg } = live;
    const unlisted = pause(LISTED_WITHIN_MS).then(() => undefined);
    const before = await orStopped(Promise.race([following.beforeStart(), unlisted]), live.ctrl.signal);
    if (before === "found") {
      toast("Merro got your earlier message after all, and works on it.");
      throw Object.assign(new Error("A job works on it."), { cancelled: true }); // or two would
    }
    msg.jobsBefore = before;
    msg.sentAs = user.id;
    store.saveChat(true); // a reload finds by these what came of it
    const history = conversation(store.messages, user);
    // Stop doesn't reach this request: a job that starts all the same is stopped once it can be.
    const wasOn = auto.autoOn;
    const started = await jobs.startJob(user, history, project, previous, options.press, options.choice);
    delete msg.toJob;
    delete msg.jobsBefore;
    if (started.chat) return false;

    if (user.task) void taskStrip.showMenuTask();
    const { leftAlone, ...job } = started;
    const isOn = auto.autoOn;
    msg.job = { status: "queued", ...job, leftAlone, autoOff: !wasOn };
    live.starting = false;
    live.previous = undefined;
    state.sentAt = performance.now();
    button.showSend();
    if (leftAlone) {
      const step = { id: "corvane-left", status: "completed", icon: "⏸", text: leftAlone };
      MerroChat.applyChunk(msg, { corvane_step: step });
    }
    store.saveChat(); // from here on a reload finds the job
    if (isOn !== wasOn) auto.setAuto(isOn); // moved meanwhile: the job was started as it was before
    void following.nameTwins(job.id, before);
    const { status } = await follower.followJob(msg, live);
    if (status === "stopped") msg.stopped = true;
    return true;
  }

  async function sendToChat({ user, live }: Ask, project: Project): Promise<void> {
    const { store } = later();
    live.ctrl.signal.throwIfAborted(); // while the job's server found that it is no answer to the job
    live.starting = false;
    live.msg.sentAs = user.id;
    button.showSend();
    const { task, taskRef, fresh } = user;
    const body = {
      messages: conversation(store.messages, user),
      project,
      conversation: project.map ? undefined : store.chatConv(),
      task,
      task_ref: taskRef,
      fresh,
    };
    store.saveChat(); // a reload asks for the turn by the message's id
    await turns.ask(body, live, !!task || !!fresh);
  }

  /** The owner thought better of it: the words are theirs again. */
  function takeBack({ user, live, files, options }: Ask): void {
    const { store, form } = later();
    for (const message of [live.msg, user]) {
      const place = store.messages.indexOf(message);
      if (place >= 0) store.messages.splice(place, 1);
    }
    if (!options.press) form.giveBack(user.text, files);
  }

  function stopLive(): void {
    const { live } = state;
    if (!live) return;
    const { turn, job, sentAs } = live.msg;
    if (live.starting) {
      live.msg.toJob = "stopped"; // should the page not hear of its start, it is stopped when it is found
      later().store.saveChat(true);
    } else if (turn) turns.stop(turn);
    else if (sentAs && !job) later().following.owesStop(live.msg);
    live.ctrl.abort();
  }

  const add: Asking["add"] = (role, text, files = [], shown) => {
    const { store, log } = later();
    const message = { role, text, at: Date.now(), ...(files.length && { files: [...files] }), ...(shown && { shown }) };
    store.messages.push(message as UserMessage);
    store.saveChat();
    log.renderNews();
    if (role !== "user") log.chatBar.unread();
  };

  const parts = {
    ...button,
    ...createFresh(host, state, askMerro, later),
    connected,
    agentAnswers,
    canAsk,
    askMerro,
    userContent,
    upload: uploads.upload,
    resume,
    stopLive,
    add,
  };
  return Object.assign(state, parts);
}

function messageOf(text: string, files: readonly File[], { shown, task, taskRef, fresh }: AskOptions): UserMessage {
  const message: UserMessage = { role: "user", id: chatId(), text, at: Date.now() };
  if (shown) message.shown = shown;
  if (files.length) message.files = files.map(({ name }) => name);
  if (task) Object.assign(message, { task }, taskRef && { taskRef });
  if (fresh) message.fresh = true;
  return message;
}
