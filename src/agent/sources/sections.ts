import { KINDS, kindOf } from "../kinds";

/** The Sources window's own list: a section for each kind, and the way to all of them and to new ones. */
export const SECTIONS = [
  { id: "all", label: "All Sources", icon: "M9 6h11M9 12h11M9 18h11M4.5 6h.01M4.5 12h.01M4.5 18h.01" },
  ...Object.entries(KINDS).map(([id, { label, icon }]) => ({ id, label, icon })),
  {
    id: "find",
    label: "Find Your Registry",
    icon: "M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0M15.75 8.25l-2.25 5.25-5.25 2.25 2.25-5.25z",
  },
];

/** A newer server may know more kinds. */
export const labelOf = (kind = "registry"): string => kindOf(kind)?.label ?? kind;
