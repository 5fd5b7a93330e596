/** A sheet's elements: its heading, its column heads, and a line for each owner and deed. */
import { Chain } from "../../chain";
import type { DeedRow, TitleSheet } from "../../chain/types";
import { h } from "../../frame";
import type { DrawnRow, DrawnSheet, Flow } from "./context";
import { type FlowChain, isFoot, isNamed, rowKey, type ShownOwner, type ShownRow, shownRows } from "./reading";
import { type Chip, deedWords, ownerWords, sheetWords } from "./words";

export function renderSheet(flow: Flow, chain: FlowChain, sh: TitleSheet): DrawnSheet {
  const words = sheetWords(chain, sh);
  const heading = h(
    "div",
    { class: "tf-heading", title: words.tip },
    h(
      "span",
      { class: "tf-lots" },
      h("strong", { class: "tf-lot", text: words.title }),
      chip("tf-chip", words.share),
      chip("tf-chip", words.searched),
    ),
    h("span", { class: "tf-place", text: words.place }),
    h("span", { class: "tf-span", text: words.line }),
  );
  const colhead = columnHeads();
  const body = h("div", { class: "tf-body", role: "list", "aria-label": "Owners and deeds, newest first" });
  const dateChip = h("span", { class: "tf-date" });
  const veil = h("div", { class: "tf-veil", "aria-hidden": "true" }, dateChip);
  const el = h("section", { class: "tf-sheet", role: "group", "aria-label": words.name }, heading, colhead, body, veil);
  const sheet: DrawnSheet = {
    ...{ sh, el, colhead, body, veil, dateChip, rows: [] },
    ...{ x: 0, y: 0, ax: 0, ay: 0, w: 0, h: 0, graphLeft: 0, graphW: 0, inset: 0, headH: 0 },
    since: Chain.dateKey(sh.since),
    until: sh.until && sh.part < sh.parts ? Chain.dateKey(sh.until) : Number.POSITIVE_INFINITY,
    ...{ below: null, above: [], svg: null, spine: null, cut: -1, chip: null, lit: false, stale: true },
  };
  let number = 0;
  sheet.rows = shownRows(sh).map((r, i): DrawnRow => {
    const row = r.type === "owner" ? ownerLine(flow, chain, sh, r, ++number) : deedLine(chain, r);
    return {
      sheet,
      i,
      r,
      el: row,
      key: rowKey(sh, r),
      foreign: isForeign(chain, sh, r),
      top: 0,
      height: 0,
      dot: null,
      state: 0,
    };
  });
  body.append(...sheet.rows.map((row) => row.el));
  if (sheet.rows.some(({ r }) => r.type === "deed" && isOldStyle(r))) el.classList.add("tf-old-style");
  return sheet;
}

const isForeign = ({ sheetOf }: FlowChain, { line }: TitleSheet, row: ShownRow) =>
  isFoot(row) && sheetOf.get(row.sheet!)?.line !== line;

const chip = (kind: string, words: Chip | null) =>
  words && h("span", { class: kind, title: words.tip || null, text: words.text });

/** Such a date is half as long again as others. */
const isOldStyle = ({ shown }: DeedRow) => Object.values(shown).some((date) => date.endsWith("O.S."));

function columnHeads(): HTMLElement {
  const head = (text: string, title = text) => h("span", { text, title });
  return h(
    "div",
    { class: "tf-colhead" },
    head("Veri"),
    head("Property owner"),
    h("span"),
    head("Book & page", "Book and page (or docket) where the deed is recorded"),
    head("Inst.", "Instrument (see the key below)"),
    head("Signed\nRecorded", "Date signed, over date recorded"),
    head("Notes"),
  );
}

function ownerLine(flow: Flow, chain: FlowChain, sh: TitleSheet, row: ShownOwner, number: number): HTMLElement {
  const words = ownerWords(chain, sh, row);
  const beside = [
    words.mentions && chip("tf-mentions", words.mentions),
    ...words.splits.map((split) => chip("tf-chip", split)),
    chip(words.remark?.warns ? "tf-remark warn" : "tf-remark", words.remark),
  ].filter((one) => one !== null);
  return h(
    "div",
    {
      class: `tf-row tf-owner${isNamed(row) ? " tf-named" : ""}`,
      role: "listitem",
      title: words.tip,
      "aria-label": words.label,
    },
    veriBox(flow, row, words.veri),
    h("span", { class: "tf-no", text: String(number) }),
    h("span", { class: "tf-name", text: words.name }),
    beside.length > 0 && h("span", { class: "tf-beside" }, ...beside),
  );
}

function veriBox({ options }: Flow, row: ShownOwner, tip: string): HTMLElement {
  const isPlain = !isNamed(row) && !row.origin;
  const isVerified = isPlain && row.status === "verified";
  const mild = isNamed(row) && row.mild ? " mild" : "";
  const look = `tf-veri ${isVerified ? "ticked" : veriLook(row)}${mild}`;
  if (!options.onVerify || !isPlain || !row.node.startsWith("after:")) return h("span", { class: look, title: tip });
  const title = `${tip}. Click to mark it ${isVerified ? "unreviewed" : "verified"}.`;
  return h("button", { type: "button", class: look, title, "aria-label": title });
}

const veriLook = ({ status }: ShownOwner) => (["missing", "questioned", "named"].includes(status) ? status : "");

function deedLine(chain: FlowChain, row: DeedRow): HTMLElement {
  const { ref, code, dates, notes, tip, label } = deedWords(chain, row);
  return h(
    "div",
    { class: "tf-row tf-deed", role: "listitem", title: tip, "aria-label": label },
    h("span", { class: "tf-ref", text: ref }),
    h("span", { class: "tf-code", title: code.tip, text: code.text }),
    h("span", { class: "tf-dates", title: dates.tip, text: `${dates.signed}\n${dates.recorded}` }),
    notes.below
      ? h(
          "span",
          { class: "tf-notes two", title: notes.tip },
          h("span", { text: notes.text }),
          h("span", { class: notes.warns ? "warn" : "mild", text: notes.below }),
        )
      : notes.text && h("span", { class: "tf-notes", title: notes.tip, text: notes.text }),
  );
}
