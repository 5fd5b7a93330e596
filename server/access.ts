import { createHash, createHmac, timingSafeEqual } from "node:crypto";
import type { IncomingMessage } from "node:http";
import { nameOf } from "../src/base";
import { SHOWN_TYPES, type StoredFile } from "../src/store/serving";
import type { FileInfo } from "../src/store/types";

/** Who may ask: whoever sends the access token, and whoever holds a download link that was signed with it. */
export interface Access {
  /** Whether the server wants a token at all. */
  required: boolean;
  allows(request: IncomingMessage): boolean;
  link(file: StoredFile): Promise<FileInfo>;
  /** The store path that a download link stands for, or null when the link isn't one of ours. */
  linked(address: URL): string | null;
}

/** What a browser may open in a page of its own. Anything else could carry a script, and is only downloaded. */
const SHOWN = new Set(Object.values(SHOWN_TYPES));

export function accessBy(token: string): Access {
  // Made from the token, so that the links in an open page outlive a restart.
  const key = createHash("sha256").update(`corvane download links ${token}`).digest();
  const sign = (path: string): string => createHmac("sha256", key).update(path).digest("base64url");

  return {
    required: token !== "",
    allows: ({ headers }) => token === "" || same(String(headers["x-access-token"] ?? ""), token),

    async link({ path, name, size, modified, mime }) {
      const query = new URLSearchParams({ path, sign: sign(path) });
      const url = `files/dl/${encodeURIComponent(nameOf(path))}?${query}`;
      return { path, name, size, modified, mime, inline: isShown(mime), url };
    },

    linked({ searchParams }) {
      const path = searchParams.get("path") ?? "";
      return same(searchParams.get("sign") ?? "", sign(path)) ? path : null;
    },
  };
}

export const isShown = (mime: string): boolean => SHOWN.has(mime);

/** Compares digests, so that the time it takes tells nothing of how much was right. */
function same(given: string, expected: string): boolean {
  const digest = (text: string) => createHash("sha256").update(text).digest();
  return timingSafeEqual(digest(given), digest(expected));
}
