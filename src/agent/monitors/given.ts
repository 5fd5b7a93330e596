import { isRecord } from "../../base";

/** An answer without its nulls, which stand for what a server leaves out: no time of null is a time in 1970. */
export function given<Answer>(answer: Answer): Answer;
export function given(answer: unknown): unknown {
  if (Array.isArray(answer)) return answer.map((one) => given(one));
  if (!isRecord(answer)) return answer;
  const fields = Object.entries(answer).filter(([, value]) => value !== null);
  return Object.fromEntries(fields.map(([name, value]) => [name, given(value)]));
}
