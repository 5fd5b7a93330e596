export const MAX_TABS = 12;
/** Steps that a tab keeps, and that one lesson or demonstration sends. */
export const MAX_STEPS = 200;
export const MAX_TRAIL = 30;
/** Cookies handed over or taken over. */
export const MAX_HAND = 150;
export const MAX_REQUESTS = 300;
export const MAX_FORM = 100;
/** Of a request's body, in bytes. */
export const MAX_BODY = 64 * 1024;
/** Of a downloaded document, in bytes. */
export const MAX_DOC = 50 * 1024 * 1024;
export const MAX_PAIRS = 80;
/** Secret fields typed in that are known again, of all tabs together. */
export const MAX_MARKS = 50 * MAX_TABS;
/** The isolated world that the app's own scripts run in inside visited pages. */
export const WORLD = 1789;
