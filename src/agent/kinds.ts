import type { SourceKind } from "./sources/types";

/** What a kind of site is called. How it is searched stands in `searches.ts`, which the page doesn't start with. */
export interface SiteKind {
  label: string;
  /** In the form's list, where its name is another. */
  formLabel?: string;
  /** After "Add ". */
  add: string;
  site: string;
  /** What a search there ends at. */
  thing: string;
  /** The data of a path on a 24 by 24 square. */
  icon: string;
  /** One site can cover every town of a state. */
  statewide?: boolean;
}

/** In the order in which the windows show them. */
export const KINDS: Record<SourceKind, SiteKind> = {
  registry: {
    label: "Registry of deeds",
    add: "Registry",
    site: "registry",
    thing: "deed",
    icon: "M14 3H6v18h12V7zM14 3v4h4",
  },
  plans: {
    label: "Plan registry",
    add: "Plan Registry",
    site: "plan registry",
    thing: "plan",
    icon: "M4 20V4.5L19.5 20zM8 16v-3.5l3.5 3.5z",
  },
  probate: {
    label: "Probate registry",
    add: "Probate Registry",
    site: "probate registry",
    thing: "probate record",
    icon: "M5 19V5a2 2 0 0 1 2-2h12v18H7a2 2 0 0 1-2-2 2 2 0 0 1 2-2h12",
  },
  tax_map: {
    label: "Tax maps",
    formLabel: "Tax map site",
    add: "Tax Map Site",
    site: "tax map site",
    thing: "map page",
    icon: "M3 6.5 9 4l6 2.5L21 4v13.5L15 20l-6-2.5L3 20zM9 4v13.5M15 6.5V20",
    statewide: true,
  },
  assessor: {
    label: "Assessor's records",
    add: "Assessor's Site",
    site: "assessor's site",
    thing: "property card",
    icon: "M3 5h18v14H3zM7 9h10M7 12.25h10M7 15.5h5",
  },
  gis: {
    label: "GIS or parcel viewer",
    add: "GIS Site",
    site: "GIS site",
    thing: "parcel",
    icon: "M12 21c-4-4.5-6.25-7.5-6.25-11a6.25 6.25 0 0 1 12.5 0c0 3.5-2.25 6.5-6.25 11M14.25 10a2.25 2.25 0 1 1-4.5 0 2.25 2.25 0 0 1 4.5 0",
    statewide: true,
  },
  other: {
    label: "Something else",
    add: "Source",
    site: "site",
    thing: "record",
    icon: "M3 19V5h6l2 2.5h10V19z",
  },
};

/** None where a newer server knows more kinds. */
export const kindOf = (kind = ""): SiteKind | undefined =>
  Object.hasOwn(KINDS, kind) ? KINDS[kind as SourceKind] : undefined;

/** The words for a site of a kind; an older server's sites have none, and are registries of deeds. */
export const wordsOf = (kind?: string): SiteKind => kindOf(kind) ?? KINDS.registry;
