/** What an owner can look up on a site, and the boxes that say it. */
export type Shape = "book_page" | "instrument" | "name" | "map_lot" | "map" | "parcel" | "address" | "docket" | "other";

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
