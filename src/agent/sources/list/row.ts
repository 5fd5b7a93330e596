import { h, messageOf } from "../../../base";
import { Dialogs } from "../../../frame";
import { hostOf } from "../hosts";
import type { SourceDeps, SourceListing, SourceRecord } from "../types";
import { type Line, learnedLines, runsLine, tagOf, titleOf, whereOf } from "./row-words";

const { button, toggle, row: uiRow } = Dialogs.ui;

export interface RowTools {
  deps: SourceDeps;
  setStatus(text: string, isError?: boolean): void;
  open(id: string): void;
  show(source: SourceListing): void;
  forget(source: SourceListing): void;
  /** Sets each source's switch as it shows now: the row may have been drawn anew since its press. */
  switches: Map<string, (on: boolean) => void>;
}

/** One source in the list, and what its owner can do with it. */
export function sourceRow(tools: RowTools, source: SourceListing, record?: SourceRecord): HTMLElement {
  const { id, url = "", learned, demonstrations = 0 } = source;
  const title = titleOf(source);
  const canShow = !!tools.deps.showMerro;
  const hasFailed = learned?.state === "failed";
  const wasShown = demonstrations > 0 || (learned?.state ?? "none") !== "none";
  const pages = source.older || typeof source.turn_pages !== "boolean" ? null : pagesSwitch(tools, source);
  const runs = source.older ? null : runsLine(source);

  const row = uiRow({
    id,
    title,
    chips: [tagOf(source, record)],
    desc: [
      whereOf(source),
      ...learnedLines(source, record).map(lineOf),
      runs && lineOf(runs),
      hasFailed && !canShow ? "You can show Merro again in Corvane's desktop app." : null,
      pages?.line,
    ],
    buttons: [
      button("Open", () => tools.open(id), { title: "Its directions, websites, account and tests" }),
      canShow &&
        /^https?:/i.test(url) &&
        button(wasShown ? "Show Merro Again" : "Show Merro", () => tools.show(source), {
          primary: hasFailed,
          title: `Open ${title} in your own browser on this device and show Merro how you search it`,
        }),
      button("Forget", () => tools.forget(source), {
        title: "Merro stops using it, and Corvane forgets what it kept for it",
      }),
    ],
    cls: "src-source",
  });
  // Not as the row's own control, which would go by the source's name alone.
  if (pages) row.append(pages.control);
  return row;
}

const lineOf = ({ label, words, tone }: Line): HTMLElement =>
  h("p", {}, h("b", { class: tone && `src-${tone}`, text: label }), " ", words);

const COSTS = "turns the pages of a document on this site, even where the site charges for each page";

/** Off until the owner turns it on for the site: turning pages may cost money there. */
function pagesSwitch({ deps, setStatus, switches }: RowTools, source: SourceListing) {
  const name = source.name || hostOf(source.url) || "this source";
  const knob = toggle();
  knob.setAttribute("aria-label", `Let Merro Turn Pages on ${name}`);
  knob.title = `Let Merro Turn Pages: Merro ${COSTS}`;
  const state = h("span");
  const line = h(
    "p",
    {},
    h("b", { text: "Let Merro Turn Pages:" }),
    state,
    ". It lets Merro turn the pages of a document on this site, even where the site charges for each page.",
  );

  function paint(on: boolean): void {
    knob.setAttribute("aria-checked", String(on));
    state.textContent = on ? " on" : " off";
  }

  switches.set(source.id, (on) => {
    source.turn_pages = on;
    paint(on);
  });

  async function press(): Promise<void> {
    const before = !!source.turn_pages;
    const on = !before;
    paint(on);
    knob.disabled = true;
    setStatus("");
    try {
      const answer = await deps.api<{ turn_pages?: boolean }>(`registry/pages?id=${encodeURIComponent(source.id)}`, {
        method: "POST",
        json: { on },
      });
      const isOn = !!answer.turn_pages;
      switches.get(source.id)?.(isOn);
      deps.toast(`Let Merro Turn Pages is ${isOn ? "on" : "off"} for ${source.name || "this source"}.`);
    } catch (error) {
      switches.get(source.id)?.(before);
      setStatus(`Couldn't change Let Merro Turn Pages: ${messageOf(error)}`, true);
    }
    knob.disabled = false;
  }

  knob.addEventListener("click", press);
  paint(!!source.turn_pages);
  const control = h("div", { class: "ui-ctl src-pages" }, h("span", { text: "Let Merro Turn Pages" }), knob);
  return { line, control };
}
