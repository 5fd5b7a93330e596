// The kinds of sites an owner can show the agent, in the order they are offered, and the searches each has.

export interface KindWords {
  label: string;
  site: string;
  plural: string;
  /** What the search ends at. */
  thing: string;
  button: string;
  /** Such sites are a town's. */
  town?: boolean;
  /** The search ends at a page of facts, which the app reads. */
  facts?: boolean;
  example: string;
}

export const KIND_UI: ReadonlyMap<string, KindWords> = new Map<string, KindWords>([
  [
    "registry",
    {
      ...{ label: "Registry of deeds", site: "registry", plural: "registries", thing: "deed" },
      ...{ button: "This Is The Deed", example: "Ashmere County Registry of Deeds" },
    },
  ],
  [
    "plans",
    {
      ...{ label: "Plan registry", site: "plan registry", plural: "plan registries", thing: "plan" },
      ...{ button: "This Is The Plan", example: "Ashmere County Registry of Deeds, plans" },
    },
  ],
  [
    "probate",
    {
      ...{ label: "Probate registry", site: "probate registry", plural: "probate registries", thing: "probate record" },
      ...{ button: "This Is The Record", example: "Ashmere County Probate Court" },
    },
  ],
  [
    "tax_map",
    {
      ...{ label: "Tax maps", site: "tax map site", plural: "tax map sites", thing: "map page", town: true },
      ...{ button: "This Is The Map", example: "Town of Wescombe Tax Maps" },
    },
  ],
  [
    "assessor",
    {
      ...{ label: "Assessor's records", site: "assessor's site", plural: "assessor's sites", thing: "property card" },
      ...{ button: "This Is The Card", example: "Town of Wescombe Assessor's Database", town: true, facts: true },
    },
  ],
  [
    "gis",
    {
      ...{ label: "GIS or parcel viewer", site: "GIS site", plural: "GIS sites", thing: "parcel" },
      ...{ button: "This Is The Parcel", example: "Town of Wescombe Parcel Viewer", town: true, facts: true },
    },
  ],
  [
    "other",
    {
      ...{ label: "Something else", site: "site", plural: "sites", thing: "record" },
      ...{ button: "This Is It", example: "Wescombe Town Clerk", facts: true },
    },
  ],
]);

export const wordsOf = (kind: string | undefined): KindWords => KIND_UI.get(kind ?? "") ?? KIND_UI.get("registry")!;

export type Shape = "book_page" | "instrument" | "name" | "map_lot" | "map" | "parcel" | "address" | "docket" | "other";

const DEEDS: Shape[] = ["book_page", "instrument", "name", "other"];
const PARCELS: Shape[] = ["map_lot", "parcel", "address", "name", "other"];

const KIND_SHAPES: ReadonlyMap<string, Shape[]> = new Map<string, Shape[]>([
  ["registry", DEEDS],
  ["plans", DEEDS],
  ["probate", ["docket", "name", "other"]],
  ["tax_map", ["map", "map_lot", "address", "other"]],
  ["assessor", PARCELS],
  ["gis", PARCELS],
  ["other", ["book_page", "instrument", "name", "map_lot", "map", "parcel", "address", "docket", "other"]],
]);

export const shapesOf = (kind: string): Shape[] => KIND_SHAPES.get(kind) ?? DEEDS;

const ANY: Record<Shape, string> = {
  book_page: "By book and page",
  instrument: "By document number",
  name: "By a name",
  map_lot: "By map and lot",
  map: "By map number",
  parcel: "By parcel ID",
  address: "By address",
  docket: "By docket number",
  other: "Something else",
};

const PARCEL_WORDS: Partial<Record<Shape, string>> = {
  name: "A property by its owner's name",
  map_lot: "A lot by map and lot",
  parcel: "A parcel by its ID",
  address: "A property by its address",
};

const SHAPE_WORDS: ReadonlyMap<string, Partial<Record<Shape, string>>> = new Map([
  [
    "registry",
    {
      book_page: "A deed by book and page",
      instrument: "A deed by document number",
      name: "A deed by a party's name",
    },
  ],
  [
    "plans",
    { book_page: "A plan by book and page", instrument: "A plan by its number", name: "A plan by a name on it" },
  ],
  ["probate", { name: "An estate by the person's name", docket: "A case by its docket number" }],
  [
    "tax_map",
    {
      map_lot: "A lot by map and lot",
      map: "A map page by its number",
      address: "A property by its address",
    },
  ],
  ["assessor", PARCEL_WORDS],
  ["gis", PARCEL_WORDS],
]);

/** A search in the words of the kind of site. */
export const shapeWords = (kind: string, shape: Shape): string => SHAPE_WORDS.get(kind)?.[shape] ?? ANY[shape];

export type Box = "book" | "page" | "instrument" | "name" | "text" | "map" | "lot" | "parcel" | "address" | "docket";

export const BOXES: Record<Box, { label: string; example: string; most: number }> = {
  book: { label: "Book", example: "Book 100", most: 40 },
  page: { label: "Page", example: "Page 10", most: 40 },
  instrument: { label: "Document number", example: "2019-004512", most: 60 },
  name: { label: "Name", example: "Nora Quist", most: 100 },
  text: { label: "What you're looking for", example: "What you're looking for", most: 200 },
  map: { label: "Map", example: "Map 31", most: 40 },
  lot: { label: "Lot", example: "Lot 17", most: 40 },
  parcel: { label: "Parcel ID", example: "031-017-000", most: 60 },
  address: { label: "Address", example: "12 Pine Lane", most: 100 },
  docket: { label: "Docket number", example: "2019-0123", most: 60 },
};

const TWO: Partial<Record<Shape, Box[]>> = { book_page: ["book", "page"], map_lot: ["map", "lot"], other: ["text"] };

/** The boxes of a search. All of them must be filled in. */
export const boxesOf = (shape: Shape): Box[] => TWO[shape] ?? [shape as Box];
