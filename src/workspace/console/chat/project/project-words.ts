import { recordOf } from "../../../../base";
import { Chain } from "../../../../chain";
import { CorvaneUnits } from "../../../../geometry";
import type { Later } from "../../context";
import type { ConsoleHost } from "../../types";
import { STILL_ANSWERING } from "../asking/fresh";
import { PROJECT_CHANGED } from "../box/which-project";
import type { ProjectWords, TaskContext } from "../parts";
import { type OpenProject, projectLines, taskText } from "./project-lines";

export const STAYS_HERE =
  "Merro isn't connected here, so this stays in this browser. To work with Merro, open Corvane from a server that has it.";

/** Tells the agent of the open project, and gives it the tasks that windows and menus offer. */
export function createProjectWords(host: ConsoleHost, later: Later): ProjectWords {
  const { map, chain, chainView, timeline, docViewer, edition, toast } = host;
  const selected = () => (chainView.selected ? (chain.graph?.events.get(chainView.selected) ?? null) : null);

  function open(): OpenProject {
    const { path, doc } = map;
    const { entry, docIndex, pageCount } = docViewer;
    return {
      map: path ? { path, title: doc?.title ?? "", hasLots: (doc?.layers ?? []).some(hasLots) } : null,
      chain,
      timeline: timeline.value,
      selected: selected(),
      document: entry && !entry.loose && pageCount ? { place: docIndex, pages: pageCount } : null,
      units: unitsNow(edition.MERRO),
      job: edition.MERRO ? later().following.projectJob() : null,
    };
  }

  function tagInContext(): TaskContext {
    const deed = selected();
    const lot = deed && chain.graph?.lines.get(deed.line);
    return { event: deed?.id ?? "", lot: lot ? Chain.lotTitle(lot.name, true) : "this project's lot" };
  }

  async function sendTagIn(task: string, extra = "", menu?: string): Promise<boolean> {
    const { asking, log, following } = later();
    const about = map.path;
    const canAsk = await asking.canAsk();
    await chain.done(); // until then the former project's is open
    if (about && map.path !== about) {
      toast(PROJECT_CHANGED, true);
      return false;
    }
    // The task is about the open project. Its own chat may have a job that goes on once it is shown.
    if (!asking.live) following.showItsChat();
    if (asking.live) {
      toast(STILL_ANSWERING, true);
      return false;
    }
    const { text, shown } = taskText(task, extra, project.projectContext());
    log.chatBar.setShown(true);
    if (canAsk) {
      void asking.askMerro(text, [], { shown, task: menu }); // the reply may take an hour
      return true;
    }
    asking.add("user", text, [], shown);
    setTimeout(() => asking.add("note", STAYS_HERE), 250);
    return false;
  }

  const project: ProjectWords = {
    projectContext: () => projectLines(open()),
    tagInContext,
    tagInText: taskText,
    sendTagIn,
  };
  return project;
}

const hasLots = (layer: unknown): boolean => {
  const { type, lots, lines } = recordOf(layer);
  return type === "lots" && [lots, lines].some((drawn) => Array.isArray(drawn) && drawn.length > 0);
};

function unitsNow(withAgent: boolean): OpenProject["units"] {
  const { UNITS, current, summary, annotate } = CorvaneUnits;
  const { shown, project } = current();
  const unitOf = (key: string) => UNITS[key as keyof typeof UNITS];
  return {
    summary: summary(),
    projects: project ? unitOf(project.linear).name : "",
    annotate: withAgent && annotate() ? shown.map((key) => unitOf(key).short).join(", ") : "",
  };
}
