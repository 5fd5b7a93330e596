import type { Shape } from "./browser/show/searches";
import type { SourceKind } from "./sources/types";

/** All that the windows say of one kind of site. */
export interface SiteKind {
  label: string;
  /** In the form's list, where its name is another. */
  formLabel?: string;
  /** After "Add ". */
  add: string;
  site: string;
  sites: string;
  /** Several of them over the firm's own list, where that says more than `sites`. */
  heading?: string;
  /** What a search there ends at. */
  thing: string;
  intro: string;
  /** The data of a path on a 24 by 24 square. */
  icon: string;
  /** Pressed at the end of a search that the owner shows. */
  button: string;
  /** A made-up one's name. */
  example: string;
  /** Such sites are a town's. */
  town?: boolean;
  /** One site can cover every town of a state. */
  statewide?: boolean;
  /** The search ends at a page of facts, which the app reads. */
  facts?: boolean;
  /** What can be looked up there, in the order it is offered; something else always can. */
  searches: Partial<Record<Shape, string>>;
}

/** In the order in which the windows show them. */
export const KINDS: Record<SourceKind, SiteKind> = {
  registry: {
    label: "Registry of deeds",
    add: "Registry",
    site: "registry",
    sites: "registries",
    heading: "registries of deeds",
    thing: "deed",
    intro: "Where Merro finds a deed: by its book and page, its document number or a party's name.",
    icon: "M14 3H6v18h12V7zM14 3v4h4",
    button: "This Is The Deed",
    example: "Ashmere County Registry of Deeds",
    searches: {
      book_page: "A deed by book and page",
      instrument: "A deed by document number",
      name: "A deed by a party's name",
    },
  },
  plans: {
    label: "Plan registry",
    add: "Plan Registry",
    site: "plan registry",
    sites: "plan registries",
    thing: "plan",
    intro: "Where Merro finds a plan: by its book and page, its number or a name on it.",
    icon: "M4 20V4.5L19.5 20zM8 16v-3.5l3.5 3.5z",
    button: "This Is The Plan",
    example: "Ashmere County Registry of Deeds, plans",
    searches: {
      book_page: "A plan by book and page",
      instrument: "A plan by its number",
      name: "A plan by a name on it",
    },
  },
  probate: {
    label: "Probate registry",
    add: "Probate Registry",
    site: "probate registry",
    sites: "probate registries",
    thing: "probate record",
    intro: "Where Merro finds a probate case by its docket number, or an estate by the person's name.",
    icon: "M5 19V5a2 2 0 0 1 2-2h12v18H7a2 2 0 0 1-2-2 2 2 0 0 1 2-2h12",
    button: "This Is The Record",
    example: "Ashmere County Probate Court",
    searches: {
      docket: "A case by its docket number",
      name: "An estate by the person's name",
    },
  },
  tax_map: {
    label: "Tax maps",
    formLabel: "Tax map site",
    add: "Tax Map Site",
    site: "tax map site",
    sites: "tax map sites",
    thing: "map page",
    intro: "Where Merro finds a tax map page by its number, a lot by map and lot, or a property by its address.",
    icon: "M3 6.5 9 4l6 2.5L21 4v13.5L15 20l-6-2.5L3 20zM9 4v13.5M15 6.5V20",
    button: "This Is The Map",
    example: "Town of Wescombe Tax Maps",
    town: true,
    statewide: true,
    searches: {
      map: "A map page by its number",
      map_lot: "A lot by map and lot",
      address: "A property by its address",
    },
  },
  assessor: {
    label: "Assessor's records",
    add: "Assessor's Site",
    site: "assessor's site",
    sites: "assessor's sites",
    thing: "property card",
    intro: "Where Merro finds a property card: by map and lot, parcel ID, address or owner.",
    icon: "M3 5h18v14H3zM7 9h10M7 12.25h10M7 15.5h5",
    button: "This Is The Card",
    example: "Town of Wescombe Assessor's Database",
    town: true,
    facts: true,
    searches: {
      map_lot: "A lot by map and lot",
      parcel: "A parcel by its ID",
      address: "A property by its address",
      name: "A property by its owner's name",
    },
  },
  gis: {
    label: "GIS or parcel viewer",
    add: "GIS Site",
    site: "GIS site",
    sites: "GIS sites",
    heading: "GIS sites and parcel viewers",
    thing: "parcel",
    intro: "Where Merro finds a parcel: by map and lot, parcel ID, address or owner.",
    icon: "M12 21c-4-4.5-6.25-7.5-6.25-11a6.25 6.25 0 0 1 12.5 0c0 3.5-2.25 6.5-6.25 11M14.25 10a2.25 2.25 0 1 1-4.5 0 2.25 2.25 0 0 1 4.5 0",
    button: "This Is The Parcel",
    example: "Town of Wescombe Parcel Viewer",
    town: true,
    statewide: true,
    facts: true,
    searches: {
      map_lot: "A lot by map and lot",
      parcel: "A parcel by its ID",
      address: "A property by its address",
      name: "A property by its owner's name",
    },
  },
  other: {
    label: "Something else",
    add: "Source",
    site: "site",
    sites: "sites",
    thing: "record",
    intro: "Other kinds of site, each under your own name for it.",
    icon: "M3 19V5h6l2 2.5h10V19z",
    button: "This Is It",
    example: "Wescombe Town Clerk",
    facts: true,
    searches: {
      book_page: "By book and page",
      instrument: "By document number",
      name: "By a name",
      map_lot: "By map and lot",
      map: "By map number",
      parcel: "By parcel ID",
      address: "By address",
      docket: "By docket number",
    },
  },
};

/** None where a newer server knows more kinds. */
export const kindOf = (kind = ""): SiteKind | undefined =>
  Object.hasOwn(KINDS, kind) ? KINDS[kind as SourceKind] : undefined;

/** The words for a site of a kind; an older server's sites have none, and are registries of deeds. */
export const wordsOf = (kind?: string): SiteKind => kindOf(kind) ?? KINDS.registry;
