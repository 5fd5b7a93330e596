/** "Map 7 Lot 12A" and the tax map's "007-012A-000" name one parcel: both give 7, 12A. */
export function parcelKey(text: string): string[] {
  const groups = (String(text ?? "").match(/\d+[a-z]?/gi) ?? []).map((group) =>
    group.replace(/^0+(?=\d)/, "").toUpperCase(),
  );
  while (groups.at(-1) === "0") groups.pop();
  return groups;
}

/** One number alone names no parcel: every map sheet has a lot 12. */
export function sameParcel(name: string, id: string): boolean {
  const key = joinedKey(name);
  return key !== null && key === joinedKey(id);
}

/** The key as one text, or null when it is too short to name a parcel. */
export function joinedKey(name: string): string | null {
  const groups = parcelKey(name);
  return groups.length >= 2 ? groups.join(" ") : null;
}
