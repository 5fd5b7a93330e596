import type { DownSource, JobRecord } from "../../../agent/types";
import { isRecord, listOf } from "../../../base";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import { createDownDialog } from "./down-dialog";
import { downTitle } from "./down-words";
import type { SourcesDown } from "./parts";

/** The sources that the job of the chat's project can't reach, as last heard. */
export interface Down {
  job: string;
  status: string;
  list: readonly DownSource[];
}

/** An exclamation mark in the chat's header, and behind it what the owner can do. */
export function createSourcesDown(host: ConsoleHost, later: Later): SourcesDown {
  const { chat, map, edition, storage } = host;
  let down: Down = { job: "", status: "", list: [] };
  let shown = "";
  const dialog = createDownDialog(host, { now: () => down, retry: retrySource });
  chat.down.addEventListener("click", dialog.open);

  function noteDown(jobs: readonly JobRecord[]): void {
    const { store, asking } = later();
    const project = store.chatAt || map.path || "";
    const followed = asking.liveJob();
    const isHere = followed && (!project || !followed.map || followed.map === project);
    const own = isHere && jobs.find(({ id }) => id === followed.id);
    showDown(own || (project && jobs.find((job) => job.project?.map === project)) || null);
  }

  /** Called at every look at a job: nothing that is the same is drawn again, or the focus would jump. */
  function showDown(job: Pick<JobRecord, "id" | "status" | "sources_down"> | null): void {
    const sources = edition.MERRO && !edition.VIEWER ? listOf(job?.sources_down).filter(isSource) : [];
    down = { job: job?.id ?? "", status: job?.status ?? "", list: sources };
    const fields = sources.map(({ id, name, url, for: use, since, blocked }) => [id, name, url, use, since, blocked]);
    const signature = JSON.stringify([down.job, fields]);
    if (signature === shown) return;
    shown = signature;

    const words = downTitle(sources);
    chat.down.hidden = !sources.length;
    chat.down.title = words;
    chat.down.setAttribute("aria-label", sources.length ? `${words}. Show what to do.` : words);
    dialog.refresh();
  }

  async function retrySource(job: string, source: Pick<DownSource, "id" | "name">): Promise<boolean> {
    if (!job) return false;
    let answer: unknown;
    try {
      answer = await storage.apiJSON("job/retry-source", { method: "POST", json: { id: job, source: source.id } });
    } catch (error) {
      dialog.say((error as Error).message || "Corvane couldn't reach Merro just now. Try again in a minute.");
      return false;
    }
    const { open, status, sources_down } = isRecord(answer) ? answer : {};
    host.toast(`Merro will try ${source.name} again ${open === true ? "right away" : "when the job goes on"}.`);
    if (down.job === job) {
      const rest = down.list.filter(({ id }) => id !== source.id);
      const left = Array.isArray(sources_down) ? sources_down : rest;
      showDown({ id: job, status: (status || down.status) as JobRecord["status"], sources_down: left });
    }
    return true;
  }

  return { noteDown, showDown, retrySource };
}

const isSource = (source: unknown): source is DownSource => isRecord(source) && !!source.id && !!source.name;
