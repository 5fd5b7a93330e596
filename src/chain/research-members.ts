/** What Merro asks of a chain while it researches one: the page never does, and starts without this. */

export { brokenLinks, mapFeatureIds } from "./model/map/broken-links";
export { magneticBasis } from "./model/map/compass";
export { certaintyHints, fixedAlong, partialDeeds } from "./model/map/map-hints";
export {
  asideMeetings,
  asideNow,
  deedsSeen,
  meetings,
  parkedMeetings,
  parkedNow,
  readyMeetings,
  readySince,
  staleMeeting,
} from "./model/meetings/meetings";
export { diff, log } from "./model/owners/history";
export { gatheredShares, partSales } from "./model/owners/part-sales";
export { landOf, useDeedReadings, whereLand } from "./model/places/streets";
export { currentStep } from "./model/research/current-step";
export {
  NEED_RECORDS_FROM,
  RECORDS_FROM_SOURCE,
  SEARCH_DIRECTIONS,
  SEARCH_INDEXES,
} from "./model/research/search-fields";
export {
  EXPLAIN_CAUSES,
  explanationCloses,
  explanationFor,
  explanationProblem,
  familyWord,
  familyWords,
  lotSearchFrom,
  nameSearchedIs,
  recitalProblem,
  searchBackDone,
  searchCloses,
  searchDone,
  searchFor,
  searchForwardDone,
  searchNeed,
  searchProblem,
} from "./model/research/searches";
export {
  isRuledOut,
  NOTE_ABOUT_TOOLS,
  NOTE_MARKERS,
  ownRecitalsOf,
  RECITAL_NOTE,
  ruledOutKey,
  ruledOutKeyIn,
  ruledOutLine,
  toolNote,
  whyNamesDeedWords,
} from "./model/words/notes";
export { bookDateProblem } from "./ops/placing/book-dates";
export { placedProblem } from "./ops/placing/check";
export { briefKey, readBrief, sameStreetsOf } from "./ops/reports/brief";
export { formatEvent, logText, lotRef } from "./ops/reports/reports";
export { flowText } from "./ops/title-flow/flow-text";
export { sheetsText } from "./ops/title-flow/sheets-text";
export {
  deedIdentity,
  merroContainer,
  userMarkCounts,
  userMarkDigest,
  userSavesDir,
  userSavesOf,
} from "./ops/user-saves";
