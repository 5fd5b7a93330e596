import type { ApiJSON } from "./types";

/** Only the store's own word that a map doesn't exist counts: a server that is busy or can't be reached still has it. */
export const isGone = (apiJSON: ApiJSON, map: string): Promise<boolean> =>
  apiJSON(`deedmap?meta=1&path=${encodeURIComponent(map)}`).then(
    () => false,
    (error) => error.status === 404 && !error.offline,
  );
