import type { Chance } from "./random";

const GIVEN =
  "Asa Silas Lydia Hannah Ebenezer John Mary William Sarah George Ada Ruth Thomas Helen Frank Walter Eunice Amos Clara Peter Janet Owen Martin Grace Elias".split(
    " ",
  );
const FAMILIES =
  "Howe Thorndike Merrill Colby Whitcomb Dunn Sawyer Bean Kowalski Pike Barrett Gates Tripp Lund Beal Amory Rusk Coverly Ollerby Thurlby Carrow Wescombe Dussault Silva".split(
    " ",
  );
const PLACES = "Mill Road|Long Meadow|Elm Street|Cove|Harbor|Granite|Brookside|Stowe".split("|");

export const person = (chance: Chance, family = familyName(chance)): string =>
  `${chance.one(GIVEN)} ${chance.one([..."ABCDEFGHJLMPRSTW"])}. ${family}`;

/** A name is a town's, or one of the thousands that a county's index holds. */
const familyName = (chance: Chance) =>
  chance.oneIn(3)
    ? chance.one(FAMILIES)
    : chance.one(FAMILIES) + chance.one(["son", "ford", "ley", "by", "er", "worth"]);

/** A buyer as a deed names one: mostly people, often couples; a bank, a trust or a company now and then. */
export function buyer(chance: Chance): string {
  const family = familyName(chance);
  const kind = chance.whole(20);
  if (kind < 9) return person(chance, family);
  if (kind < 14) return `${person(chance, family)} and ${person(chance, family)}, husband and wife`;
  if (kind < 16) return `${person(chance, family)} and ${person(chance)}, as joint tenants`;
  if (kind === 16) return `${person(chance, family)}, Trustee of the ${family} Family Trust u/d/t dated May 3, 1986`;
  if (kind === 17) return `${chance.one(PLACES)} ${chance.one(["Savings Bank", "Realty Trust", "Homes, Inc."])}`;
  if (kind === 18) return `Town of ${family}`;
  return `${person(chance, family)}, a/k/a ${person(chance, family)}`;
}

/** The owner as the next deed names them: mostly alike, else by an heir, an agent or a name of marriage. */
export function seller(chance: Chance, owner: string): string {
  const way = chance.whole(24);
  if (way === 0) return `Estate of ${owner}`;
  if (way === 1) return `${owner}, by ${person(chance)}, attorney in fact`;
  if (way === 2) return `${owner.split(" and ")[0]}, widow`;
  if (way === 3) return person(chance);
  return owner;
}
