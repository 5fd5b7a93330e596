import type { WebContents } from "electron";
import { isRecord } from "../../../base";
import { cut } from "../cut";
import { MAX_PAIRS, WORLD } from "../limits";
import { pageScript } from "../page-scripts";
import { type IsHidden, secretWords } from "../secrets";
import type { SecretKind } from "../types";

export type CleanPair = { label: string; value: string } | { label: string; secret: SecretKind };

/** The text of the function that reads a page's labels and values. */
export const PAIRS = (): string => `(() => {\n${pageScript("pairs")}\nreturn pairs();\n})()`;

export async function readPairs(page: WebContents): Promise<unknown> {
  return page.executeJavaScriptInIsolatedWorld(WORLD, [{ code: PAIRS() }]).catch(() => []); // it is leaving
}

/** As a demonstration holds them: a label keeps its place, a secret value doesn't. */
export function cleanPairs(list: unknown, hidden: IsHidden): CleanPair[] {
  const entries = (Array.isArray(list) ? list.filter(isRecord) : [])
    .map(({ label, value }) => ({ label: cut(label, 80), given: value, value: cut(value, 200) }))
    .filter(({ label }) => label && !hidden(label))
    .slice(0, MAX_PAIRS);
  const near = entries.map(({ label }) => label).join(" ");
  return entries.map(({ label, given, value }) => {
    const secret = secretWords(label, near) || (hidden(given) && "hidden");
    return secret ? { label, secret } : { label, value };
  });
}
