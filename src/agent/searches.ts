import type { Shape } from "./browser/show/boxes";
import type { SourceKind } from "./sources/types";

/** How a kind of site is searched, and what the open windows say of it. */
export interface SiteSearches {
  sites: string;
  /** Several of them over the firm's own list, where that says more than `sites`. */
  heading?: string;
  intro: string;
  /** Pressed at the end of a search that the owner shows. */
  button: string;
  /** A made-up one's name. */
  example: string;
  /** Such sites are a town's. */
  town?: boolean;
  /** The search ends at a page of facts, which the app reads. */
  facts?: boolean;
  /** What can be looked up there, in the order it is offered; something else always can. */
  searches: Partial<Record<Shape, string>>;
}

const OF_PROPERTY = {
  map_lot: "A lot by map and lot",
  parcel: "A parcel by its ID",
  address: "A property by its address",
  name: "A property by its owner's name",
};

const SEARCHES: Record<SourceKind, SiteSearches> = {
  registry: {
    sites: "registries",
    heading: "registries of deeds",
    intro: "Where Merro finds a deed: by its book and page, its document number or a party's name.",
    button: "This Is The Deed",
    example: "Ashmere County Registry of Deeds",
    searches: {
      book_page: "A deed by book and page",
      instrument: "A deed by document number",
      name: "A deed by a party's name",
    },
  },
  plans: {
    sites: "plan registries",
    intro: "Where Merro finds a plan: by its book and page, its number or a name on it.",
    button: "This Is The Plan",
    example: "Ashmere County Registry of Deeds, plans",
    searches: {
      book_page: "A plan by book and page",
      instrument: "A plan by its number",
      name: "A plan by a name on it",
    },
  },
  probate: {
    sites: "probate registries",
    intro: "Where Merro finds a probate case by its docket number, or an estate by the person's name.",
    button: "This Is The Record",
    example: "Ashmere County Probate Court",
    searches: {
      docket: "A case by its docket number",
      name: "An estate by the person's name",
    },
  },
  tax_map: {
    sites: "tax map sites",
    intro: "Where Merro finds a tax map page by its number, a lot by map and lot, or a property by its address.",
    button: "This Is The Map",
    example: "Town of Wescombe Tax Maps",
    town: true,
    searches: {
      map: "A map page by its number",
      map_lot: "A lot by map and lot",
      address: "A property by its address",
    },
  },
  assessor: {
    sites: "assessor's sites",
    intro: "Where Merro finds a property card: by map and lot, parcel ID, address or owner.",
    button: "This Is The Card",
    example: "Town of Wescombe Assessor's Database",
    town: true,
    facts: true,
    searches: OF_PROPERTY,
  },
  gis: {
    sites: "GIS sites",
    heading: "GIS sites and parcel viewers",
    intro: "Where Merro finds a parcel: by map and lot, parcel ID, address or owner.",
    button: "This Is The Parcel",
    example: "Town of Wescombe Parcel Viewer",
    town: true,
    facts: true,
    searches: OF_PROPERTY,
  },
  other: {
    sites: "sites",
    intro: "Other kinds of site, each under your own name for it.",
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

/** A registry of deeds' where a newer server knows more kinds. */
export const searchesOf = (kind = ""): SiteSearches =>
  Object.hasOwn(SEARCHES, kind) ? SEARCHES[kind as SourceKind] : SEARCHES.registry;
