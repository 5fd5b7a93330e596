/** The palette's tools, what a certainty is called, and the kinds of monument offered while one is typed. */

export type ToolId = "select" | "monument" | "line" | "lot" | "traverse";

export interface Tool {
  id: ToolId;
  label: string;
  icon: "select" | "monument" | "line" | "lot" | "bearing";
  /** Its key in brackets gives way to the one that the user has chosen. */
  tip: string;
}

export const TOOLS: readonly Tool[] = [
  {
    id: "select",
    label: "Select",
    icon: "select",
    tip: "Select and move (V): click a monument, line or lot; drag a monument to move it; Delete removes it",
  },
  {
    id: "monument",
    label: "Monument",
    icon: "monument",
    tip: "Monument (M): click to set a monument (pin, stone, tree, wall corner...)",
  },
  {
    id: "line",
    label: "Line",
    icon: "line",
    tip: "Line (L): click monuments (or empty places) one after another to draw boundary lines; Esc or Enter ends",
  },
  {
    id: "lot",
    label: "Lot",
    icon: "lot",
    tip: "Lot (P): click the lot's corners in order, then the first corner again (or Enter)",
  },
  {
    id: "traverse",
    label: "Bearings",
    icon: "bearing",
    tip: "Bearings and distances (B): type a deed's calls to draw them from a monument",
  },
];

export const CERT = [
  { value: "certain", label: "Definite", tip: "The deeds locate it exactly: drawn solid" },
  { value: "approximate", label: "Approximate", tip: '"About", "more or less": drawn dashed' },
  { value: "uncertain", label: "Indefinite", tip: "The deeds can't place it: drawn jagged" },
] as const;

export const MON_KINDS = [
  "Iron pin",
  "Iron pipe",
  "Iron rod",
  "Drill hole",
  "Stone bound",
  "Granite post",
  "Concrete monument",
  "Wood stake",
  "Tree",
  "Stone wall corner",
  "Fence corner",
  "Stake and stones",
  "Point (no monument)",
];
