/** What each instrument says, in the legal language of its day. */
import { description } from "./bounds";
import { type Deed, idOf } from "./deeds";
import { dayInWords, longDate, yearInWords, yearOf } from "./numbers";
import { parcel, party, say, type Words } from "./words";

export interface Paragraph {
  words: Words;
  look?: "heading" | "title" | "signature" | "small";
}

/** What the instrument stands between. */
export interface Around {
  /** The one by which its grantor held the land. */
  before?: Deed;
  /** Those that took lots out of it since. */
  out: Deed[];
}

export type Style = "old" | "plain" | "modern";

/** Copied by hand until 1914, typed until 1979, printed since. */
export const styleOf = ({ recorded }: Deed): Style =>
  yearOf(recorded) < 1915 ? "old" : yearOf(recorded) < 1980 ? "plain" : "modern";

export function textOf(deed: Deed, around: Around): Paragraph[] {
  if (deed.kind === "probate") return decree(deed, around);
  if (deed.kind === "will") return will(deed, around);
  if (deed.kind === "foreclosure") return foreclosure(deed, around);
  return { old: oldDeed, plain: typedDeed, modern: modernDeed }[styleOf(deed)](deed, around);
}

function oldDeed(deed: Deed, around: Around): Paragraph[] {
  const { price = "one dollar", signed, clauses = [] } = deed;
  const [from, to] = [voiceOf(deed.grantor), voiceOf(deed.grantee)];
  const isWarranty = deed.type.startsWith("Warranty");
  const verbs = isWarranty
    ? "give, grant, bargain, sell and convey"
    : "remise, release, bargain, sell and convey, and forever quitclaim";
  return [
    { look: "title", words: say`Know all Men by these Presents,` },
    {
      words: say`That ${from.i === "it" ? "" : `${from.i}, `}${grantor(deed)}, ${homeOf(deed.grantor)}, in consideration of ${price} paid by ${grantee(deed)}, ${nextHomeOf(deed)}, the receipt whereof ${from.i} ${from.does} hereby acknowledge, ${from.does} hereby ${verbs} unto the said ${name(deed.grantee)}, ${to.heirs} forever, ${landOf(deed, around)}`,
    },
    ...clauses.map((words) => ({ words })),
    {
      words: say`To have and to hold the aforegranted and bargained premises, with all the privileges and appurtenances thereof, to the said ${name(deed.grantee)}, ${to.heirs}, to ${to.their} use and behoof forever.`,
    },
    ...(isWarranty
      ? [
          {
            words: say`And ${from.i} ${from.does} covenant with the said Grantee, ${to.heirs}, that ${from.i} ${from.am} lawfully seized in fee of the premises; that they are free of all incumbrances; that ${from.i} ${from.have} good right to sell and convey the same; and that ${from.i} will warrant and defend them against the lawful claims and demands of all persons.`,
          },
        ]
      : ownClaims(deed)),
    {
      words: say`In witness whereof, ${from.i}, the said ${name(deed.grantor)}, ${from.have} hereunto set ${from.seals} this ${dayInWords(signed)}, in the year of our Lord ${yearInWords(signed)}.`,
    },
    ...signatures(deed),
    {
      words: say`Hancock, ss. ${longDate(signed)}. Then personally appeared the above-named ${signerOf(deed)} and acknowledged the foregoing instrument to be ${from.their} free act and deed. Before me, ${officerOf(deed)}, Justice of the Peace.`,
    },
  ];
}

/** The lesser covenant, where a quitclaim deed has it. */
function ownClaims(deed: Deed): Paragraph[] {
  if (!deed.type.includes("Covenant")) return [];
  const { i, does, me } = voiceOf(deed.grantor);
  return [
    {
      words: say`And ${i} ${does} covenant with the said Grantee that ${i} will warrant and forever defend the premises against the lawful claims and demands of all persons claiming by, through or under ${me}, and of no others.`,
    },
  ];
}

function typedDeed(deed: Deed, around: Around): Paragraph[] {
  const { price = "one dollar and other valuable considerations", signed, clauses = [] } = deed;
  const [from, to] = [voiceOf(deed.grantor), voiceOf(deed.grantee)];
  const isWarranty = deed.type.startsWith("Warranty");
  return [
    { look: "title", words: say`KNOW ALL MEN BY THESE PRESENTS` },
    {
      words: say`THAT ${from.i === "it" ? "" : `${from.i}, `}${grantor(deed)}, ${homeOf(deed.grantor)}, in consideration of ${price} paid by ${grantee(deed)}, ${nextHomeOf(deed)}, the receipt whereof is hereby acknowledged, ${from.does} hereby ${isWarranty ? "GIVE, GRANT, BARGAIN, SELL and CONVEY" : "REMISE, RELEASE, BARGAIN, SELL and CONVEY, and forever QUITCLAIM"} unto the said ${name(deed.grantee)}, ${tenancyOf(deed) ? SURVIVORSHIP : `${to.heirs} forever`}, ${landOf(deed, around)}`,
    },
    ...clauses.map((words) => ({ words })),
    {
      words: say`TO HAVE AND TO HOLD the same, with all the privileges and appurtenances thereunto belonging, to the said Grantee${to.i === "we" ? "s" : ""}, ${to.heirs} forever.`,
    },
    ...(isWarranty
      ? [
          {
            words: say`And ${from.i} ${from.does} COVENANT with the said Grantee that ${from.i} ${from.am} lawfully seized in fee of the premises, that they are free of all incumbrances, and that ${from.i} will WARRANT and DEFEND the same against the lawful claims and demands of all persons.`,
          },
        ]
      : ownClaims(deed)),
    {
      words: say`IN WITNESS WHEREOF, ${from.i} ${from.have} hereunto set ${from.seals} this ${dayInWords(signed)}, A.D. ${String(yearOf(signed))}.`,
    },
    ...signatures(deed),
    {
      words: say`STATE OF MAINE. HANCOCK, SS. ${longDate(signed)}. Personally appeared the above-named ${signerOf(deed)} and acknowledged the above instrument to be ${from.their} free act and deed. Before me, ${officerOf(deed)}, Notary Public.`,
    },
  ];
}

function modernDeed(deed: Deed, around: Around): Paragraph[] {
  const { signed, clauses = [] } = deed;
  const covenants = deed.type.startsWith("Warranty")
    ? ", with WARRANTY COVENANTS,"
    : deed.type.includes("Covenant")
      ? ", with QUITCLAIM COVENANT,"
      : ",";
  const from = voiceOf(deed.grantor);
  return [
    { look: "title", words: say`${deed.type.toUpperCase()}` },
    { look: "heading", words: say`Maine Statutory Short Form` },
    {
      words: say`${grantor(deed)}, ${homeOf(deed.grantor)}, for consideration paid, ${from.i === "we" ? "grant" : "grants"} to ${grantee(deed)}, ${nextHomeOf(deed)}${tenancyOf(deed)}${covenants} the land in Mount Desert, Hancock County, Maine, described as follows:`,
    },
    { words: landOf(deed, around) },
    ...clauses.map((words) => ({ words })),
    {
      words: say`In witness whereof, the Grantor has signed this instrument on ${longDate(signed)}.`,
    },
    ...signatures(deed),
    {
      words: say`State of Maine, County of Hancock, ss. ${longDate(signed)}. Personally appeared the above-named ${signerOf(deed)} and acknowledged the foregoing instrument to be ${from.their} free act and deed. Before me, ${officerOf(deed)}, Notary Public.`,
    },
  ];
}

function decree(deed: Deed, around: Around): Paragraph[] {
  const { signed, at, clauses = [] } = deed;
  return [
    { look: "title", words: say`State of Maine. Probate Court` },
    { look: "heading", words: say`Hancock, ss. Docket No. ${at}` },
    {
      words: say`At a Probate Court held at Ellsworth, in and for the County of Hancock, on the ${dayInWords(signed)}, ${String(yearOf(signed))}, in the matter of the estate of ${grantor(deed)}, late of Mount Desert, deceased.`,
    },
    ...clauses.map((words) => ({ words })),
    {
      words: say`It is decreed that the real estate of the said deceased, namely ${landOf(deed, around)}`,
    },
    { words: say`descends to ${grantee(deed)}, the debts and the expenses of administration having been paid.` },
    { words: say`A true abstract of the record. Attest: ${officerOf(deed)}, Register of Probate.` },
  ];
}

function will(deed: Deed, around: Around): Paragraph[] {
  const { signed, at, clauses = [] } = deed;
  const home = deed.grantor.startsWith("Cornelius") ? "Philadelphia" : "Brooklyn";
  return [
    { look: "title", words: say`Last Will and Testament` },
    { look: "heading", words: say`Hancock Probate, Docket No. ${at}. Copy of a will proved abroad` },
    { words: say`I, ${grantor(deed)}, of ${home}, being of sound mind, make this my last will.` },
    {
      words: say`I give and devise to ${grantee(deed)}, and to her heirs and assigns forever, ${landOf(deed, around)}`,
    },
    ...clauses.map((words) => ({ words })),
    {
      words: say`Allowed and ordered to be recorded at Ellsworth on ${longDate(signed)}. Attest: ${officerOf(deed)}, Register of Probate.`,
    },
  ];
}

function foreclosure(deed: Deed, around: Around): Paragraph[] {
  const { signed, clauses = [] } = deed;
  return [
    { look: "title", words: say`NOTICE OF FORECLOSURE` },
    {
      words: say`WHEREAS ${grantor(deed)}, ${homeOf(deed.grantor)}, by a mortgage deed conveyed to the ${grantee(deed)}, ${nextHomeOf(deed)}, ${landOf(deed, around)}`,
    },
    ...clauses.map((words) => ({ words })),
    {
      words: say`AND WHEREAS the condition of the said mortgage has been broken, NOW THEREFORE, by reason of the breach of the condition thereof, the said Bank claims a foreclosure of the mortgage, the right of redemption to expire one year from the first publication of this notice.`,
    },
    { words: say`Ellsworth, Maine, ${longDate(signed)}.` },
    { look: "signature", words: say`EASTERN BAY SAVINGS BANK` },
    { look: "signature", words: say`By ${officerOf(deed)}, Treasurer` },
  ];
}

/** The land by its bounds, or by its name and the deed it came by, less what went out of it since. */
function landOf(deed: Deed, { before, out }: Around): Words {
  const style = styleOf(deed);
  const source = before && sourceOf(before, style);
  if (typeof deed.land !== "string") {
    const part = deed.from ? " Being a part of" : " Being";
    const words = description(deed.line, deed.land, style);
    return source ? say`${words}${part} the premises described in ${source}.` : words;
  }
  const where = deed.kind === "will" || style === "modern" ? "" : ", situated in said Mount Desert";
  const lead = style === "modern" ? "A certain lot or parcel of land, being" : "a certain lot or parcel of land, being";
  const less = out.flatMap((lot, i) => [
    i ? "; and " : " Excepting what has been conveyed to ",
    party(name(lot.grantee), "grantee", idOf(lot)),
    ` by the deed recorded in ${recordOf(lot)}`,
  ]);
  return say`${lead} ${parcel(deed.land, deed.line)}${where}${source ? say`, and the same premises described in ${source}` : ""}.${less}${less.length ? "." : ""}`;
}

function sourceOf(before: Deed, style: Style): Words {
  const date = longDate(before.signed);
  if (before.kind === "probate") return say`the decree of the Probate Court dated ${date}, ${recordOf(before)}`;
  if (before.kind === "will") {
    return say`the will of ${party(name(before.grantor), "grantor", idOf(before))}, ${recordOf(before)}`;
  }
  const record = `${style === "old" ? "Hancock Registry" : "the Hancock County Registry of Deeds"}, ${recordOf(before)}`;
  const what = before.kind === "foreclosure" ? "the notice of foreclosure against" : "the deed of";
  return say`${what} ${party(name(before.grantor), "grantor", idOf(before))} dated ${date} and recorded in ${record}`;
}

export function recordOf({ at }: Deed): string {
  const [book, page] = at.split("/");
  return page ? `Book ${book}, Page ${page}` : `Docket ${at}`;
}

/** The party's names alone: how they hold and who signs for them are said elsewhere. */
export const name = (named: string): string => named.replace(/, (as joint tenants|by .*|Trustee .*|Personal .*)$/, "");

const grantor = (deed: Deed): Words => [
  party(name(deed.grantor), "grantor", idOf(deed)),
  deed.grantor.slice(name(deed.grantor).length),
];
const grantee = (deed: Deed): Words => {
  const tail = deed.grantee.slice(name(deed.grantee).length);
  return [party(name(deed.grantee), "grantee", idOf(deed)), tail === ", as joint tenants" ? "" : tail];
};
const SURVIVORSHIP =
  "as joint tenants and not as tenants in common, and to the survivor of them, and the heirs and assigns of the survivor forever";
const tenancyOf = ({ grantee }: Deed): string => (grantee.endsWith("as joint tenants") ? ", as joint tenants" : "");

const HOMES: Record<string, string> = {
  "Cornelius Vanterpool": "of Philadelphia, in the Commonwealth of Pennsylvania",
  "Adelaide Vanterpool": "of Philadelphia, Pennsylvania",
  "Wilhelmina Grote": "of Brooklyn, in the State of New York",
  "Clara Grote": "of Brooklyn, New York",
  "Gordon Teasdale": "of Providence, Rhode Island",
  "Eastern Bay Savings Bank": "a corporation having its place of business at Ellsworth, Maine",
  "Tarbrook Packing Company": "a corporation having its place of business at Eastport, in the State of Maine",
  "Bay Shore Fisheries Company": "a corporation having its place of business at Eastport, in the State of Maine",
  "Rusk Boat Yard, Inc.": "a Maine corporation",
  "Cove Farm LLC": "a Maine limited liability company",
  "Thurlby LLC": "a Maine limited liability company",
  "School District Number Four": "in said Mount Desert",
  "Inhabitants of the Town of Mount Desert": "a municipal corporation",
};

const homeOf = (named: string): string =>
  HOMES[name(named)] ?? "of Mount Desert, in the County of Hancock and State of Maine";

/** The grantee's, once the deed has said where the grantor lives. */
const nextHomeOf = ({ grantor, grantee }: Deed): string =>
  HOMES[name(grantor)] || HOMES[name(grantee)] ? homeOf(grantee) : "of said Mount Desert";

const HER =
  /^(Lydia|Beatrix|Adelaide|Wilhelmina|Clara|Ada|Olive|Edna|Nancy|Nora|June|Doris|Paula|Sylvia|Iris|Anya|Tess|Joan|Lucy) /;
const BODY = /Company|Bank|Inc\.|LLC|District|Inhabitants/;

/** "Pellow to Wescombe" */
export const caption = ({ grantor, grantee }: Deed): string =>
  [grantor, grantee].map((named) => (BODY.test(named) ? named : name(named).split(" ").at(-1)!)).join(" to ");

interface Voice {
  i: string;
  me: string;
  seals: string;
  am: string;
  have: string;
  does: string;
  their: string;
  heirs: string;
}

function voiceOf(named: string): Voice {
  if (BODY.test(named)) {
    const its = { their: "its", heirs: "its successors and assigns" };
    return { i: "it", me: "it", seals: "its seal", am: "is", have: "has", does: "does", ...its };
  }
  if (name(named).includes(" and ")) {
    const their = { their: "their", heirs: "their heirs and assigns" };
    return { i: "we", me: "us", seals: "our hands and seals", am: "are", have: "have", does: "do", ...their };
  }
  const their = HER.test(named) ? "her" : "his";
  return {
    i: "I",
    me: "me",
    seals: "my hand and seal",
    am: "am",
    have: "have",
    does: "do",
    their,
    heirs: `${their} heirs and assigns`,
  };
}

const SIGNS_FOR = /^(.*), by (.*), her attorney in fact$/;

/** Who stood before the justice. */
const signerOf = ({ grantor }: Deed): string => SIGNS_FOR.exec(grantor)?.[2] ?? name(grantor);

function signatures(deed: Deed): Paragraph[] {
  const [, principal, agent] = SIGNS_FOR.exec(deed.grantor) ?? [];
  const signers = agent
    ? [`${principal}, by ${agent}`]
    : BODY.test(deed.grantor)
      ? [deed.grantor]
      : name(deed.grantor).split(" and ");
  const seal = { old: " (L.S.)", plain: " (SEAL)", modern: "" }[styleOf(deed)];
  return signers.map((signer) => ({ look: "signature", words: [`${signer}${seal}`] }));
}

const OFFICERS = [
  "Elihu Crane",
  "Thaddeus Mabry",
  "Alvin Purslow",
  "Harriet Coldwell",
  "Vernon Tewksworth",
  "Marjorie Banbridge",
  "Leland Osgrove",
  "Denise Farrowby",
];

/** One serves for some twenty years. */
const officerOf = ({ signed }: Deed): string => OFFICERS[Math.floor((yearOf(signed) - 1870) / 20)]!;
