import type { FreshAsk } from "../../../../agent/types";
import type { Later } from "../../context";
import type { ConsoleHost, Demonstrated, LiveReply } from "../../types";
import type { Asking } from "../parts";

export const STILL_ANSWERING = "Merro is still answering. Wait for the reply (or stop it), then try again.";

/** Messages that Corvane itself writes, each a conversation apart: sent alone, and shown in the chat all the same. */
export function createFresh(
  { storage, toast }: Pick<ConsoleHost, "storage" | "toast">,
  state: Pick<Asking, "live">,
  askMerro: Asking["askMerro"],
  later: Later<"log">,
) {
  let fresh: { tag: string; started: number; me: LiveReply | null } | null = null;

  function askFresh(text: string, { tag = "", shown, task, taskRef }: FreshAsk = {}): boolean {
    if (state.live) {
      toast(STILL_ANSWERING, true);
      return false;
    }
    later().log.chatBar.setShown(true);
    void askMerro(text, [], { fresh: true, shown, task, taskRef });
    fresh = { tag, started: Date.now(), me: state.live };
    return true;
  }

  const freshProgress: Asking["freshProgress"] = (tag) => {
    if (!fresh?.me || fresh.tag !== tag || fresh.me !== state.live) return { running: false };
    return { running: true, started: fresh.started, step: fresh.me.msg.steps?.at(-1)?.text ?? "" };
  };

  /** The owner has shown where a registry keeps its deeds: the agent learns it from that. */
  async function learnFromDemo({ registry, demonstration }: Demonstrated): Promise<void> {
    if (!registry?.id || !demonstration?.id) return;
    const [id, demo] = [registry.id, demonstration.id].map(encodeURIComponent);
    const name = registry.name || "the registry";
    const answer = await storage.apiJSON(`registry/message?id=${id}&for=demo&demo=${demo}`).catch(() => null);
    const shown = `Learn ${name} from what I showed you.`;
    const options = { tag: `${registry.id}:learn`, shown, task: "registries.learn", taskRef: registry.id };
    if (answer?.message && askFresh(answer.message, options)) return;
    const busy = `Merro is busy just now. Ask it to learn ${name} again in Merro › Sources, and it learns from what you showed it.`;
    toast(busy, true);
  }

  return { askFresh, freshProgress, learnFromDemo };
}
