/** A card with everything the chain holds about a deed. It is only to be read. */
import { fetchedAtRest, firstFrame, h } from "../../base";
import type { DeedRow } from "../../chain/types";
import { icon } from "../../frame";
import type { Flow } from "./context";

export const fetchCardWords = () => fetchedAtRest(() => import("./card-words"), firstFrame());

export async function openCard(flow: Flow, id: string): Promise<void> {
  const { chain, options } = flow;
  const { card } = flow.parts;
  const event = chain?.graph.events.get(id);
  if (!chain || !event) {
    closeCard(flow);
    return;
  }
  clearTimeout(flow.cardTimer);
  flow.cardEvent = id;
  const { cardLines, headingOf } = await flow.cardWords();
  if (flow.cardEvent !== id) return; // closed meanwhile, or another deed's
  const row = chain.model.rows.find((one): one is DeedRow => one.type === "deed" && one.event === id);
  const heading = headingOf(event, row);
  const readsWords = options.wordsOf !== undefined && (event.src.documents?.length ?? 0) > 0;
  const close = h(
    "button",
    { type: "button", class: "icon-btn", title: "Close", "aria-label": "Close" },
    icon("close"),
  );
  close.addEventListener("click", () => {
    closeCard(flow);
    flow.parts.field.focus();
  });
  const list = h("dl", {}, ...cardLines(chain.graph, event, row, readsWords));
  card.setAttribute("aria-label", heading);
  card.replaceChildren(h("div", { class: "tf-card-head" }, h("strong", { text: heading }), close), list);
  card.hidden = false;
  card.scrollTop = 0;
  if (readsWords) readWords(flow, id, list.querySelector<HTMLElement>(".tf-deed-words")!);
}

export function closeCard(flow: Flow): void {
  const { card } = flow.parts;
  clearTimeout(flow.cardTimer);
  flow.cardEvent = null;
  card.hidden = true;
  card.replaceChildren();
}

async function readWords(flow: Flow, id: string, place: HTMLElement): Promise<void> {
  let words: string | null | undefined;
  try {
    words = await flow.options.wordsOf!(id);
  } catch {
    // Read or not, the card says which.
  }
  if (flow.cardEvent === id && place.isConnected) place.textContent = words || "Not read from the deed yet.";
}
