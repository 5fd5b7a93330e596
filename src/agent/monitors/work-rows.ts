/*
 * Turns events into list rows, and updates a row already there when a later event belongs to it.
 * add takes the events one by one in their order: a newer version of the growing run replaces its
 * text in place, a step_end completes the row of its step, and the rest are appended. The steps
 * and the growing run last as long as the returned object, so a list that is emptied needs a new
 * createRows.
 */
import { h } from "../../base";
import { longText } from "./long-text";
import { clock } from "./times";
import type { WorkEvent } from "./types";
import { accountText, asText, endOf, isSameRun, metersOf, stepTitle } from "./work-words";

/** A turn's events as rows, which come as it goes on. */
export function createRows(list: HTMLElement) {
  // Steps by id, each with its event for the start time and its mark for the outcome.
  const steps = new Map<string, { event: WorkEvent; mark: HTMLElement }>();
  /** The run of thinking or of words that may still go on. */
  let growing: { event: WorkEvent; text: HTMLElement } | null = null;

  function add(event: WorkEvent): void {
    // Each version holds the whole run, so its text replaces the old one. Two "reply" events in a
    // row with n 4 share a row; n 5 opens another.
    if (growing && isSameRun(growing.event, event)) {
      const text = longText(asText(event.text));
      growing.text.replaceWith(text);
      growing = { event, text };
      return;
    }
    // Must come before row, which sets it again when the event opens a run. Any event in between
    // ends the run, so a later version with the same n gets its own row.
    growing = null;
    if (event.type === "step_end") endStep(event);
    else list.append(row(event));
  }

  function endStep(end: WorkEvent): void {
    const step = steps.get(end.id ?? "");
    // An end whose step was never added leaves no trace in the list.
    if (!step) return;
    // A step at t 100 that ends at t 112 without a status reads "done · 12 s".
    step.mark.textContent = endOf(step.event, end, " · ");
    step.mark.classList.remove("running");
  }

  function row(event: WorkEvent): HTMLElement {
    const { type, text, kind, detail, usage, data } = event;
    switch (type) {
      case "reasoning":
      case "reply": {
        const words = longText(asText(text));
        growing = { event, text: words };
        return titled(event, type === "reply" ? "Merro's reply, as written" : "Thinking", words);
      }
      case "step":
        return stepRow(event);
      case "error":
        return titled(event, "Error", longText(asText(detail)));
      case "note":
        return titled(event, "Corvane", longText(asText(text)));
      case "held":
        return titled(event, "Held for review by Corvane", longText(`${kind ? `${kind}: ` : ""}${asText(detail)}`));
      case "account":
        return titled(event, "What Merro did, as the owner sees it", longText(accountText(event)));
      case "usage":
        return titled(event, "Usage", h("p", { class: "work-meters", text: metersOf(usage) }));
      default:
        return titled(event, event.event || type, longText(asText(data)));
    }
  }

  /** Both sides of a step: what the customer read, and what ran. */
  function stepRow(event: WorkEvent): HTMLElement {
    const { id = "", kind, seen, tool = "", label } = event;
    const mark = h("span", { class: "work-status running", text: "running" });
    steps.set(id, { event, mark });
    const made = titled(
      event,
      stepTitle(kind),
      h("p", { class: "hint", text: `Customer sees: ${seen || "(nothing)"}` }),
      h("p", { class: "work-ran" }, h("code", { text: tool }), label && label !== tool && `  ${label}`),
    );
    // titled puts a header in each row, so the lookup can't come back null.
    made.querySelector("header")!.append(mark);
    return made;
  }

  return { add };
}

const titled = ({ type, t }: WorkEvent, title: string, ...body: HTMLElement[]): HTMLElement =>
  h(
    "li",
    { class: `work-event ${type}` },
    h("header", {}, h("time", { text: clock(t) }), h("b", { text: title })),
    ...body,
  );
