/**
 * What deeds' words say. The door for code that is fetched when it is needed, as the lot editor is: whoever imports it has it whole.
 * The folders build on each other: `measures` are units and bearings, `words` what each word can be, `page` parts a copied text into
 * lines, `call` reads one call, and `lot` tells a lot's calls from what stands around them.
 */
export { parseBearing } from "./call/bearing";
export { type Call, firstWords, isStated, isUnread, isVague, type StatedCall, type VagueCall } from "./call/call";
export { CHORD } from "./call/stated";
export { courseOf, walked } from "./lot/ground";
export { readDescription } from "./read-description";
export { parseVariation } from "./words/angle";
