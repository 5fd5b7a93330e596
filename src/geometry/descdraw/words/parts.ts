import { anyOf } from "./phrases";

/** "The north half of the following:", "All of the following land lying south of the road:": whether only a part of what follows is meant. */
export const meansPart = (head: string): boolean => PART.test(head) && !/\bundivided\b/i.test(head);

/** "Twenty feet off the end | of the following", but not "…, consisting of the following" */
const OF = String.raw`(?<!${anyOf("all, consisting, composed, comprised, up")}|,)\s+of\s+`;
const FOLLOWING = anyOf("(all) (the) following");
const SIZE = `(?:${anyOf("acre(s), feet, ft, rods")}\\.?|\\d+['′])`;
const DESCRIBED = "tract|parcel (or parcel) (of land) described as follows";
/** "Lying South of Highway 12", but not "west of the 6th P.M.", which tells where land is */
const BESIDE = anyOf(
  "lying|lies north*|south*|east*|west* of … highway|route|road|street|railroad|railway|creek|brook|river|canal|ditch",
);
/** "Lying north of the river | in the County of Clark" */
const WHERE = anyOf("in the|said|section, in * parish|county, in * * parish|county");

const PART = new RegExp(
  [
    String.raw`(?:${anyOf("half, halves, third, quarter, part, portion, much, corner, end, side")}|${SIZE})(?:\s+off\b.*)?${OF}(?:${FOLLOWING}|${anyOf(`that (certain) ${DESCRIBED}`)})`,
    `${SIZE}\\s+${anyOf(`of a|an|the (certain) ${DESCRIBED}`)}`,
    `${anyOf("all of the following")}[^:]*${BESIDE}(?!.*${WHERE})`,
    `${BESIDE}.*${OF}${anyOf("the following described")}`,
  ].join("|"),
  "i",
);
