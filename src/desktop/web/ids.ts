const REMOTE_BROWSER = /^b-[a-z0-9-]{4,60}$/;
const SOURCE = /^r-[a-z0-9]{8}$/;

/** The id when it can be one of the agent's own browsers', else empty. */
export const remoteBrowserId = (id: unknown): string => (typeof id === "string" && REMOTE_BROWSER.test(id) ? id : "");

/** The id when it can be a source's, else empty. */
export const sourceId = (id: unknown): string => (typeof id === "string" && SOURCE.test(id) ? id : "");
