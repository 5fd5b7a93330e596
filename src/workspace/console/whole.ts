import { createActions } from "./chat/actions";
import { createAsking } from "./chat/asking";
import { createErrands } from "./chat/asking/errands";
import { createForm } from "./chat/box";
import { offerTalk } from "./chat/box/talk";
import { createStore } from "./chat/kept";
import { hearOtherWindows } from "./chat/kept/other-windows";
import { createLog } from "./chat/log";
import { createCards } from "./chat/log/cards";
import { createFollowing } from "./chat/project";
import { createProjectWords } from "./chat/project/project-words";
import { createChanges } from "./connection/changes";
import { createConnection } from "./connection/connection";
import { createConnectionDialog } from "./connection/dialog";
import { createSending } from "./connection/send";
import { createKept } from "./connection/settings";
import { createSignIn } from "./connection/sign-in";
import type { ConsoleParts, Later } from "./context";
import { createAuto } from "./jobs/auto";
import { createJobDialogs } from "./jobs/dialogs";
import { createFollower } from "./jobs/follow";
import { createJobLine } from "./jobs/line";
import { createSourcesDown } from "./jobs/sources-down";
import { createJobs } from "./jobs/start";
import { createMarks } from "./progress/marks";
import { createNotices } from "./progress/notices";
import { createProgress } from "./progress/progress";
import { createTaskStrip } from "./progress/task-strip";
import { start } from "./start";
import { createTranscript } from "./transcript";
import type { ConsoleHost } from "./types";

/** Makes every part, then starts them in their order. */
export function makeConsole(host: ConsoleHost): ConsoleParts {
  let whole: ConsoleParts | null = null;
  const later: Later = () => {
    if (!whole) throw new Error("later() was called while the console is being made. Call it in a callback.");
    return whole;
  };
  whole = {
    ...chatParts(host, later),
    ...jobParts(host, later),
    ...progressParts(host, later),
    ...connectionParts(host, later),
    transcript: createTranscript(host, later),
  };
  offerTalk(host, later);
  hearOtherWindows(later);
  start(host, whole);
  return whole;
}

const chatParts = (host: ConsoleHost, later: Later) => ({
  store: createStore(host, later),
  asking: createAsking(host, later),
  errands: createErrands(host, later),
  log: createLog(host, later),
  cards: createCards(host, later),
  form: createForm(host, later),
  following: createFollowing(host, later),
  project: createProjectWords(host, later),
  actions: createActions(host, later),
});

const jobParts = (host: ConsoleHost, later: Later) => ({
  jobs: createJobs(later),
  jobLine: createJobLine(host, later),
  auto: createAuto(host, later),
  jobDialogs: createJobDialogs(host, later),
  down: createSourcesDown(host, later),
  follower: createFollower(host, later),
});

const progressParts = (host: ConsoleHost, later: Later) => ({
  progress: createProgress(host, later),
  notices: createNotices(host, later),
  taskStrip: createTaskStrip(host, later),
  marks: createMarks(host, later),
});

const connectionParts = (host: ConsoleHost, later: Later) => ({
  signIn: createSignIn(host, later),
  connection: createConnection(host, later),
  connectionDialog: createConnectionDialog(host, later),
  sending: createSending(host, later),
  changes: createChanges(host),
  kept: createKept(host, later),
});
