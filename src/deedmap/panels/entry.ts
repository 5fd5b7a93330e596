import { type Attributes, h } from "../../base";

/** One thing to choose in a panel or on the empty card: its name, and more about it below. */
export const entryButton = (attributes: Attributes, title: string, more: string) =>
  h("button", { type: "button", class: "dm-entry", ...attributes }, h("b", { text: title }), h("span", { text: more }));
