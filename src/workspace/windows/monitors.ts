import { MerroCosts, MerroSpend, MerroWork, MerroWorkers } from "../../agent";
import type { CostsHandle, ReplyMessage, SideWindowDeps, SideWindowHandle, WorkHandle } from "../../agent/types";
import type { ChatMessage } from "../console/types";
import type { OptionalWindowRow, WindowPlace } from "./row";

// The windows that watch the agent. They wait until somebody asks for them.

const home = { startClosed: true, onDemand: true };

export const costs: OptionalWindowRow<CostsHandle> = {
  id: "costs",
  title: "Costs",
  exists: ({ COSTS }) => COSTS,
  home,
  create: ({ el, storage, later }) =>
    MerroCosts.attach({ el, apiJSON: storage.apiJSON, isOpen: () => later().manager.isOpen("costs") }),
};

export const workers: OptionalWindowRow<SideWindowHandle> = {
  id: "workers",
  title: "Merro's Workers",
  exists: ({ COSTS }) => COSTS,
  home,
  create: (at) => MerroWorkers.attach(sideWindow("workers", at)),
};

export const spend: OptionalWindowRow<SideWindowHandle> = {
  id: "spend",
  title: "Merro's Spend",
  exists: ({ TRAINER }) => TRAINER,
  home,
  create: (at) => MerroSpend.attach(sideWindow("spend", at)),
};

const sideWindow = (id: string, { el, storage, edition, later }: WindowPlace): SideWindowDeps => ({
  el,
  api: storage.apiJSON,
  isOpen: () => later().manager.isOpen(id),
  trainer: edition.TRAINER,
  project: () => ({ map: later().map.path, chain: later().chain.path }),
});

export const work: OptionalWindowRow<WorkHandle> = {
  id: "work",
  title: "Merro's Work",
  exists: ({ TRAINER }) => TRAINER,
  home,
  create: ({ el, storage, toast, later }) =>
    MerroWork.attach({
      el,
      api: storage.apiJSON,
      onOpen: () => later().manager.open("work"),
      latest: () => later().console?.messages.findLast(hasWork) ?? null,
      labelOf: (reply) => later().console!.workLabel(reply),
      copy: (text) => later().console!.copyText(text),
      toast,
    }),
};

const hasWork = (message: ChatMessage): message is ReplyMessage =>
  message.role === "merro" && !!(message.turn || message.work);
