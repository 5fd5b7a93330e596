import { anyOf, expression } from "../words/phrases";
import { EXCEPTS } from "../words/vocabulary";

/** "The north half of the following:", "All of the following land lying south of the road:": whether only a part of what follows is meant. */
export const meansPart = (head: string): boolean => PART.test(head) && !isShare(head);

/** "An undivided half of", "my interest, being one sixth part of"; but "my interest in the north half of" is of a piece. */
const isShare = (head: string): boolean => /\bundivided\b/i.test(head) || (SHARE.test(head) && !PIECE.test(head));
const SHARE = expression(anyOf("interest, his|her|their|my|our … part|share|half|third|fourth"));
const PIECE = expression(
  anyOf("north*|south*|east*|west* half|third|quarter|part|portion|end|side, acre(s), feet, ft, rods"),
);

/** "Twenty feet off the end | of the following", but not "…, consisting of the following" */
const OF = String.raw`(?<!${anyOf("all, consisting, composed, comprised, up")}|,)\s+of\s+`;
const FOLLOWING = anyOf("(all) (the) following, foll, folg, fol, flg");
const FRACTION = `(?:${anyOf("half, halves, third, fourth, quarter, third|fourth part, end, side, corner")}|\\d/\\d)`;
const SIZE = `(?:${anyOf("acre(s), feet, ft, rods")}\\.?|\\d+['′])`;
const DESCRIBED = "tract|parcel|lot|piece (or parcel) (of land|ground) described|bounded (and described) as follows";
/** "Lying South of Highway 12", but not "west of the 6th P.M.", which tells where land is */
const BESIDE = anyOf(
  "lying|lies north*|south*|east*|west* of … highway|route|road|street|railroad|railway|creek|brook|river|canal|ditch|line",
);
/** "Lying north of the river | in the County of Clark" */
const WHERE = anyOf("in the|said|section, in * parish|county, in * * parish|county");

const PART = expression(
  String.raw`(?:${FRACTION}|${SIZE}|${anyOf("part, portion, much")})(?:\s+off\b.*)?${OF}(?:${FOLLOWING}|${anyOf(`that (certain) ${DESCRIBED}`, "that part|portion of … described as follows")})`,
  `(?:${FRACTION}|${SIZE})\\s+${anyOf(`of a|an|the|that (certain) ${DESCRIBED}`)}`,
  String.raw`(?:${FRACTION}|${SIZE})\s+of\W*$`, // "N 1/2 OF:"
  `${anyOf("all|part|portion of the following")}[^:]*${BESIDE}(?!.*${WHERE})`,
  `${BESIDE}.*${OF}${anyOf("the following described")}`,
  `${anyOf("following (described) (real) land(s)|tract|parcel|lot|property|premises|estate")},?\\s+${anyOf(EXCEPTS)}\\s+(?:the\\s+)?${anyOf("north*, south*, east*, west*")}`,
);

/** "Hereby conveying the north half of the above": whether words behind the calls say that only a part of them is meant. */
export const conveysPart = (words: string): boolean =>
  SO_MUCH.test(words) || (CONVEYS.test(words) && OF_THE_ABOVE.test(words) && !A_RIGHT.test(words));
/** "…, being so much thereof as lies north of the road" */
const SO_MUCH = expression(
  anyOf("so much thereof|of as|that lies|lie, so much of the|said same|land|tract|lot as|that lies"),
);
const A_RIGHT = expression(anyOf("undivided, subject to, right(s), easement(s)"));
/** But not "Part of the above tract was conveyed to me by Howe" */
const CONVEYS = expression(
  anyOf("hereby|herein conveyed|conveying|conveys, conveyed hereby|herein, conveying, to convey, convey|conveys only"),
  String.raw`\bonly\b.*\bconveyed\b`,
);
const PART_OF_IT = `(?:${anyOf("north*|south*|east*|west* half|part|portion, that part|portion")}|${SIZE})`;
const OF_THE_ABOVE = expression(
  `${PART_OF_IT}\\s+${anyOf("of the above, of said|these premises, thereof")}`,
  `${anyOf("of which")}.*${PART_OF_IT}`,
);

/** "… to the beginning, | lying north of the road" */
export const sideMeant = (behind: string): string | null => LIES.exec(behind)?.[0] ?? null;
const LIES = new RegExp(
  String.raw`(?<=^\W{0,9}|${anyOf("beginning, begining, pob")}\W{0,9})(?:(?:which|that|and)\s+)?(?=lying|lies)${BESIDE}(?!.*${WHERE}).*`,
  "im",
);
