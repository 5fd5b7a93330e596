import type { SourceKind } from "./types";
import { entry, KIND } from "./words";

interface KindSection {
  id: SourceKind;
  label: string;
  plural: string;
  intro: string;
  /** The data of a path on a 24 by 24 square. */
  icon: string;
}

/** The kinds as the Sources window shows them, in its order. */
export const KINDS: readonly KindSection[] = [
  {
    id: "registry",
    label: "Registry of deeds",
    plural: "registries of deeds",
    intro: "Where Merro finds a deed: by its book and page, its document number or a party's name.",
    icon: "M14 3H6v18h12V7zM14 3v4h4",
  },
  {
    id: "plans",
    label: "Plan registry",
    plural: "plan registries",
    intro: "Where Merro finds a plan: by its book and page, its number or a name on it.",
    icon: "M4 20V4.5L19.5 20zM8 16v-3.5l3.5 3.5z",
  },
  {
    id: "probate",
    label: "Probate registry",
    plural: "probate registries",
    intro: "Where Merro finds a probate case by its docket number, or an estate by the person's name.",
    icon: "M5 19V5a2 2 0 0 1 2-2h12v18H7a2 2 0 0 1-2-2 2 2 0 0 1 2-2h12",
  },
  {
    id: "tax_map",
    label: "Tax maps",
    plural: "tax map sites",
    intro: "Where Merro finds a tax map page by its number, a lot by map and lot, or a property by its address.",
    icon: "M3 6.5 9 4l6 2.5L21 4v13.5L15 20l-6-2.5L3 20zM9 4v13.5M15 6.5V20",
  },
  {
    id: "assessor",
    label: "Assessor's records",
    plural: "assessor's sites",
    intro: "Where Merro finds a property card: by map and lot, parcel ID, address or owner.",
    icon: "M3 5h18v14H3zM7 9h10M7 12.25h10M7 15.5h5",
  },
  {
    id: "gis",
    label: "GIS or parcel viewer",
    plural: "GIS sites and parcel viewers",
    intro: "Where Merro finds a parcel: by map and lot, parcel ID, address or owner.",
    icon: "M12 21c-4-4.5-6.25-7.5-6.25-11a6.25 6.25 0 0 1 12.5 0c0 3.5-2.25 6.5-6.25 11M14.25 10a2.25 2.25 0 1 1-4.5 0 2.25 2.25 0 0 1 4.5 0",
  },
  {
    id: "other",
    label: "Something else",
    plural: "sites",
    intro: "Other kinds of site, each under your own name for it.",
    icon: "M3 19V5h6l2 2.5h10V19z",
  },
];

export const SECTIONS = [
  { id: "all", label: "All Sources", icon: "M9 6h11M9 12h11M9 18h11M4.5 6h.01M4.5 12h.01M4.5 18h.01" },
  ...KINDS.map(({ id, label, icon }) => ({ id, label, icon })),
  {
    id: "find",
    label: "Find Your Registry",
    icon: "M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0M15.75 8.25l-2.25 5.25-5.25 2.25 2.25-5.25z",
  },
];

export const kindOf = (id?: string): KindSection | undefined => KINDS.find((kind) => kind.id === id);

/** A newer server may know more kinds. */
export const labelOf = (kind = "registry"): string => kindOf(kind)?.label ?? entry(KIND, kind) ?? kind;
