import { expect, test } from "vitest";
import type { ChainDoc } from "../../chain/types";
import { jsonOf } from "./json-of";

test("a chain written in many turns is to the letter what JSON.stringify writes", async () => {
  const events = Array.from({ length: 3000 }, (_, at) => ({
    id: `d${at}`,
    notes: `Zoë’s ${"land ".repeat(30)}`,
    book: undefined,
  }));
  const long = { chain: "0.11", target: undefined, lines: [], events: [...events, undefined], revisions: [{ rev: 1 }] };
  for (const doc of [long, {}]) {
    expect(await (await jsonOf(doc as unknown as ChainDoc)).text()).toBe(JSON.stringify(doc));
  }
});
