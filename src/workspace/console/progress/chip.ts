import { MerroWorking } from "../../../agent/replies";
import type { ShownStep, StepKind } from "../../../agent/types";
import { h } from "../../../base";

/** In the app bar, while the agent works and its chat is closed. */
export function createChip(onPress: () => void) {
  const picture = h("span", { class: "chip-art" });
  const label = h("span", { class: "chip-label", text: "Thinking" });
  const time = h("span", { class: "chip-time", "aria-hidden": "true" });
  const chip = h("button", { id: "merroWorking", class: "bar-chip merro-chip", type: "button", hidden: true });
  chip.append(picture, h("span", { class: "chip-words" }, label, time));
  chip.addEventListener("click", onPress);
  document.querySelector("#menubar")?.after(chip);
  let kind: StepKind | null = null;

  function show(step: (ShownStep & { since: number }) | null): void {
    chip.hidden = !step;
    if (!step) {
      picture.replaceChildren(); // or a globe would go on turning unseen
      kind = null;
      return;
    }
    if (kind !== step.kind) {
      kind = step.kind;
      picture.replaceChildren(MerroWorking.art(kind));
    }
    if (label.firstChild?.textContent !== step.label) label.textContent = step.label;
    MerroWorking.betaTag(label, step.kind === "draft");
    time.textContent = `Merro · ${MerroWorking.since(Date.now() - step.since)}`;
    chip.title = `Merro is working: ${step.label}. Click for the chat.`;
  }

  return { show };
}
