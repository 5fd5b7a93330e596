// Titles, names and calls as deeds and registries write them, made up by a seed.

let state = Number(process.env.SEED ?? 1) * 2654435761;
function random() {
  state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
  return state / 2 ** 32;
}
const below = (most) => Math.floor(random() * most);
export const one = (list) => list[below(list.length)];

// biome-ignore format: a table reads best in rows
export const PEOPLE = [
  "Ann Day", "Cal Day", "Day, Ann", "DAY ANN M", "Ann M. Day", "Ann Day, a widow",
  "Ann Day and Ben Day, husband and wife", "Ben Day et ux", "DAY BEN & ANN", "Estate of Ann Day",
  "Eve Poe, executrix of the will of Ann Day", "Eve Poe", "Eve Poe, Trustee of the Poe Family Trust",
  "Poe Family Trust", "Eve Poe f/k/a Eve Orr", "Eve Orr", "John Orr, Jr.", "John Orr Jr", "John Orr",
  "Jack Orr and Eve Orr, husband and wife",
  "Elm Savings Bank", "Elm Savings Bank, National Association", "Elm Savings Bank, N.A.",
  "Acme Realty Co., Inc.", "Acme Realty Company, Inc", "Elm Lake, P.C.", "Elm Lake PC",
  "Howe, Hale and Poe", "Howe, Hale & Poe", "Town of Acton, Maine", "Town of Acton", "José Núñez", "Jose Nunez",
];

/** What deeds write behind a name. */
// biome-ignore format: a table reads best in rows
export const BEHIND = [
  " of Acton, Maine", ", both of Acton, York County, Maine", " of Acton in the County of York and State of Maine",
  ", of said Acton", ", whose address is 12 Elm Street, Acton, Maine 04001", ", a single person", ", a Maine corporation",
  ", as tenants in common", ", both of Acton, Maine, as tenants in common",
  ", as joint tenants with right of survivorship", ", not individually but as Trustee",
];

// biome-ignore format: a table reads best in rows
const TYPES = [
  "Warranty deed", "Warranty deed", "Warranty deed", "Quitclaim deed", "Deed", "Indenture", "", "WD", "QCD", "MTG",
  "Mortgage", "Discharge of mortgage", "Deed of trust", "Release deed", "Easement", "Lease", "Mineral deed", "Plat",
  "Correction deed", "Partition deed", "Trustee's deed", "Sheriff's deed", "Tax deed",
  "Death certificate", "Affidavit of heirship", "Transfer on death deed",
];
const KINDS = ["deed", "deed", "deed", "deed", "probate", "will", "foreclosure", "tax", "plan"];

const DESCRIPTIONS = [
  "Part of the Northeast Quarter of Section 5, beginning at an iron pin",
  "Lot 7, being a part of the premises conveyed to Zed Roe",
  "The east 50 feet of Lot 4",
  "N 1/2",
  "PT LOT 4",
  "One acre in the southeast corner",
  "All of Lot 4 as shown on a plan by Howe",
  "Reserving a life estate",
  "Subject to the life estate of Mary Roe",
  "Reserving to the grantor the right to cut firewood for life",
  "An undivided one-half interest",
  "Excepting the lot sold to Howe",
  "A strip 20 feet wide for a road",
  "Subject to a mortgage to Elm Savings Bank",
  "The farm whereon I now live",
];

/** A lot's instruments, and those of the lots that are cut from it. Most are signed by the last owner. */
export function madeUpTitle() {
  const lines = [{ id: "A", name: "Lot A" }];
  const events = [];
  const owners = new Map();
  let year = 1890;
  for (let left = 2 + below(6); left > 0; left--) {
    year += below(9);
    const isCut = events.length > 0 && random() < 0.15;
    if (isCut) lines.push({ id: `L${lines.length}`, name: `Lot ${lines.length}`, from: one(lines).id });
    const line = isCut ? lines.at(-1).id : one(lines).id;
    const grantor = owners.has(line) && random() < 0.7 ? owners.get(line) : one(PEOPLE);
    const grantee = one(PEOPLE);
    owners.set(line, grantee);
    events.push({
      id: `e${events.length + 1}`,
      line,
      date: `${year}`,
      kind: one(KINDS),
      instrument: { type: one(TYPES), book: `${events.length + 1}`, page: "1" },
      grantor: asWritten(grantor),
      grantee: asWritten(grantee),
      ...(random() < 0.1 && { shares: ["Ann Day", "Cal Day"].map((name) => ({ name, share: "1/2" })) }),
      ...(random() < 0.2 && { description: one(DESCRIPTIONS) }),
    });
  }
  return chainOf(lines, events);
}

export const chainOf = (lines, events) => ({ chain: "0.15", rev: 1, lines, events, revisions: [] });

const asWritten = (name) => (random() < 0.3 ? name : name + one(BEHIND));

// biome-ignore format: a table reads best in rows
const AROUND = [
  "", "by land of Howe ", "along the stone wall ", "by the hundred acre lot ", "with the line of Lot 4, ", "along Route 2, ",
];
// biome-ignore format: a table reads best in rows
const TO = [
  "", " to a stake", " to an iron pin set", " to Elm Street", " to the beginning of a curve",
  " to a stone 12 rods south of the house", "; thence leaving said road",
];

/** A deed's description, from its first corner round the lot. */
export function madeUpDescription() {
  const call = () => `thence ${one(AROUND)}${bearing()} ${distance()}${one(TO)}`;
  return `Beginning at a stake; ${Array.from({ length: 2 + below(4) }, call).join("; ")}.`;
}

/** A deed's drawing with some of its bearings and distances replaced, and what stands there now. */
export function withOtherCalls(drawing) {
  const doc = structuredClone(drawing);
  const others = [];
  for (const { call } of doc.lines) {
    if (call && random() < 0.3) others.push((call.bearing = bearing()));
    if (call && random() < 0.3) others.push((call.distance = distance()));
  }
  return { doc, others };
}

function bearing() {
  const [northSouth, eastWest] = [one(["North", "South"]), one(["East", "West"])];
  const [ns, ew] = [northSouth[0], eastWest[0]];
  const [d, m, s] = [below(90), below(60), below(600) / 10];
  return one([
    `${ns} ${d}°${m}'${s}" ${ew}`,
    `${ns}${d}°${m}'${ew}`,
    `${ns} ${d} ${ew}`,
    `${ns} ${d} 1/2 ${ew}`,
    `${ns}. ${d} deg. ${m} min. ${ew}.`,
    `${northSouth} ${d} degrees ${m} minutes ${eastWest}`,
    one(["North", "due South", "easterly", "N.E.", "NNW"]),
  ]);
}

function distance() {
  const whole = 1 + below(90);
  return one([
    `${whole}.${below(100)} feet`,
    `${whole} ft.`,
    `${whole}'`,
    `${whole} rods`,
    `${whole} rods more or less`,
    `${whole} and a half rods`,
    `twenty-${one(["one", "five", "nine"])} rods`,
    `${whole} perches`,
    `${whole} 1/2 poles`,
    `${whole} chains and ${below(99)} links`,
  ]);
}
