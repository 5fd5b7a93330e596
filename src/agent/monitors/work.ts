/*
 * Puts up the work window's header and body at once, and loads the code that fills them after
 * atRest resolves. The handle from attach stands in for the real one: show waits for the load,
 * while follow does nothing, current gives null and text gives an empty string until createWork
 * has run.
 */
import { atRest, h, messageOf } from "../../base";
import { hint, layOut } from "./layout";
import type { MerroWorkDeps, MonitorWindow, WorkHandle } from "./types";

const COPY = "Copy everything this window shows for the reply, every text in full (and Full Record, when it's open)";
const RECORD = "Merro's own record of this reply: every tool call with what went in and what came back";

/** What the header offers. */
export interface WorkHead {
  subject: HTMLElement;
  latest: HTMLButtonElement;
  copyAll: HTMLButtonElement;
  fullRecord: HTMLButtonElement;
}

function attach(deps: MerroWorkDeps): WorkHandle {
  // layOut places these elements and createWork later gives them their listeners, so both must get
  // the same ones.
  const head: WorkHead = {
    subject: h("span", { class: "pane-subject", text: "No reply chosen" }),
    latest: tool("Latest", "Follow the reply Merro is working on now"),
    copyAll: tool("Copy All", COPY),
    fullRecord: tool("Full Record", RECORD),
  };
  const look = { name: "work", title: "Merro's Work", picture: "work" } as const;
  const body = layOut(deps.el, look, head.subject, head.latest, head.copyAll, head.fullRecord);
  // Stays null if the load fails.
  let work: WorkHandle | null = null;
  const loaded = atRest()
    .then(() => import("./work-window"))
    .then(({ createWork }) => {
      work = createWork(deps, head, body);
      return work;
    });
  // loaded itself remains rejected, so a later show takes its second callback and just opens the
  // window, where this message stands.
  loaded.catch((error) => body.replaceChildren(hint(`Merro's Work couldn't be loaded: ${messageOf(error)}`)));

  return {
    show: (turn, label) => void loaded.then((here) => here.show(turn, label), deps.onOpen), // it says there what is wrong
    follow: (reply) => work?.follow(reply), // the chat says it again each second
    current: () => work?.current() ?? null,
    text: () => work?.text() ?? "",
  };
}

const tool = (text: string, title: string): HTMLButtonElement =>
  h("button", { type: "button", class: "btn small work-tool", text, title });

export const MerroWork: MonitorWindow<MerroWorkDeps, WorkHandle> = { attach };
