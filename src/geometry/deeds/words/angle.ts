import type { AngleResult } from "../measures/types";
import { readAngle } from "./angles";
import { tokensOf } from "./tokens";

/** Reads degrees, minutes and seconds, with or without their marks. Null: the text is no angle. No sign is read. */
export function parseAngle(text: unknown): AngleResult {
  const tokens = tokensOf(
    String(text ?? "")
      .replace(/^\s*[:=]/, "")
      .replace(/^[\s-]+|[\s.,;]+$/g, ""),
  );
  const angle = readAngle(tokens, 0, true);
  if (!angle || angle.next < tokens.length) return null;
  return angle.fault === undefined ? { deg: angle.deg } : { error: angle.fault };
}
