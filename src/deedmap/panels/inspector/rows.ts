import { type Child, h } from "../../../base";

type Row = [label: string, value: Child | readonly Child[], kind?: "warn"];

/** Labels and values. What has no value has no row. */
export function rowsOf(rows: readonly Row[]): HTMLElement | null {
  const shown = rows.filter(([, value]) => (Array.isArray(value) ? value.length > 0 : !!value));
  if (!shown.length) return null;
  return h(
    "dl",
    { class: "dm-rows" },
    ...shown.flatMap(([label, value, kind]) => [
      h("dt", { text: label }),
      h("dd", { class: kind }, ...(Array.isArray(value) ? value : [value as Child])),
    ]),
  );
}

/** What is shown: its kind, then its name. */
export const titleOf = (kind: string, name = "") =>
  h("h3", { class: "dm-title" }, ...(name ? [h("span", { class: "dm-title-kind", text: kind }), ` ${name}`] : [kind]));

export const warning = (text: string) => h("p", { class: "dm-note warn", text });
