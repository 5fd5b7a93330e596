/** What Merro asks of a chain while it researches one: the page never does, and starts without this. */

import { brokenLinks, mapFeatureIds } from "./model/map/broken-links";
import { magneticBasis } from "./model/map/compass";
import { certaintyHints, fixedAlong, partialDeeds } from "./model/map/map-hints";
import {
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
import { diff, log } from "./model/owners/history";
import { gatheredShares, partSales } from "./model/owners/part-sales";
import { landOf, useDeedReadings, whereLand } from "./model/places/streets";
import { currentStep } from "./model/research/current-step";
import {
  NEED_RECORDS_FROM,
  RECORDS_FROM_SOURCE,
  SEARCH_DIRECTIONS,
  SEARCH_INDEXES,
} from "./model/research/search-fields";
import {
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
import {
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
import { bookDateProblem } from "./ops/placing/book-dates";
import { placedProblem } from "./ops/placing/check";
import { briefKey, readBrief, sameStreetsOf } from "./ops/reports/brief";
import { formatEvent, logText, lotRef } from "./ops/reports/reports";
import { flowText } from "./ops/title-flow/flow-text";
import { sheetsText } from "./ops/title-flow/sheets-text";
import {
  deedIdentity,
  merroContainer,
  userMarkCounts,
  userMarkDigest,
  userSavesDir,
  userSavesOf,
} from "./ops/user-saves";

export const researchMembers = {
  userSavesDir,
  userSavesOf,
  userMarkDigest,
  userMarkCounts,
  deedIdentity,
  merroContainer,
  log,
  diff,
  logText,
  formatEvent,
  lotRef,
  SEARCH_DIRECTIONS,
  SEARCH_INDEXES,
  EXPLAIN_CAUSES,
  NEED_RECORDS_FROM,
  RECORDS_FROM_SOURCE,
  searchProblem,
  searchCloses,
  searchFor,
  searchDone,
  searchBackDone,
  searchForwardDone,
  searchNeed,
  lotSearchFrom,
  nameSearchedIs,
  familyWord,
  familyWords,
  recitalProblem,
  explanationProblem,
  explanationCloses,
  explanationFor,
  currentStep,
  gatheredShares,
  partSales,
  bookDateProblem,
  placedProblem,
  meetings,
  readyMeetings,
  readySince,
  staleMeeting,
  parkedNow,
  parkedMeetings,
  asideNow,
  asideMeetings,
  deedsSeen,
  certaintyHints,
  fixedAlong,
  partialDeeds,
  magneticBasis,
  mapFeatureIds,
  brokenLinks,
  ruledOutKeyIn,
  ruledOutKey,
  ruledOutLine,
  isRuledOut,
  ownRecitalsOf,
  whyNamesDeedWords,
  NOTE_MARKERS,
  toolNote,
  RECITAL_NOTE,
  NOTE_ABOUT_TOOLS,
  readBrief,
  sameStreetsOf,
  briefKey,
  flowText,
  sheetsText,
  useDeedReadings,
  whereLand,
  landOf,
};
