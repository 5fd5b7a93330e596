import { beforeEach, describe, expect, test, vi } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { ChainDoc, EventRecord, Fields } from "../../types";
import { exceptionTaken, oldestDeedOn, originProblem, pickDocument } from "./filing";

/** The agent's gap tool, made up: a chain's own `found` are its exceptions, and `words` what its deeds say. */
const agent = vi.hoisted(() => ({ here: true, words: ["a certain lot of land"], rows: [] as Fields[] }));
vi.mock("../../model/words/gap-tool", () => ({
  skillGaps: () =>
    agent.here && {
      ownRecitals: () => [],
      analyze: (_: string, { doc }: { doc: ChainDoc }) => ({ exceptions: doc.found, target_lines: ["A"] }),
      ownWords: (_file: string, _doc: unknown, ids: string[], options: Fields) =>
        options.notes ? ["on the plan of 1899"] : ids.length > 0 && agent.words,
      quoteInTexts: (texts: string[], quote: string) => texts.some((text) => text.includes(quote)),
      findCitations: (text: string) => Array.from(text.matchAll(/\d+\/\d+/g), ([key]) => ({ key })),
      eventKeys: () => ["100/1"],
      deedTexts: () => ({ events: { a1: agent.rows } }),
    },
}));

beforeEach(() => Object.assign(agent, { here: true, rows: [{ by: "filed", where: "page 1" }] }));

describe("an open exception taken out of the job", () => {
  const finding = (more: Fields = {}) => ({
    key: "a1#x",
    event: "a1",
    line: "A",
    words: "a lot sold",
    blocking: true,
    ...more,
  });
  const chain = (...found: Fields[]) => ({ ...sketch("A: 1900 Roe > Day"), found });
  const taken = vi.fn();
  const ask = (options: Fields, ...found: Fields[]) => {
    taken.mockClear();
    const more = { file: "job.chain", textDirs: [], onTaken: taken, ...options };
    return exceptionTaken(chain(...(found.length ? found : [finding()])), chain(), more);
  };

  test("is refused, with the way to set it aside", () => {
    const refused = ask({ by: "merro", cmd: "move" }, finding(), finding({ key: "a1#y", words: "a way" }));
    expect(refused).toMatch(
      /^This would take an open exception out of the job: a1's "a lot sold" \(a1#x\), whether the target lies inside it not yet settled \(1 more like it\), so not now\. Next: /,
    );
    expect(refused).toContain("the owner decides");
    agent.here = false;
    expect(ask({ by: "merro", cmd: "move" })).toBeNull();
  });

  test("is still there under another key, with the same words", () => {
    const after = chain(finding({ key: "b1#x" }));
    expect(exceptionTaken(chain(finding()), after, { file: "job.chain" })).toBeNull();
  });

  test.each<[string, boolean, Fields]>([
    ["the owner's reason with the deeds' words", true, { by: "user", why: 'it lies "on the plan of 1899"' }],
    ["the owner's reason that cites another deed", true, { by: "user", why: "see 214/37" }],
    [
      "the excepting deed's own words",
      false,
      { by: "user", why: 'it says "a certain lot of land" and "a certain lot"' },
    ],
    ["a citation of the excepting deed", false, { by: "user", why: "see 100/1" }],
    ["the agent's reason", false, { by: "merro", why: "see 214/37" }],
    ["a change that is no move", false, { by: "user", why: "see 214/37", cmd: "amend" }],
  ])("%s lets it through: %s", (_, through, options) => {
    expect(ask({ cmd: "move", ...options }) === null).toBe(through);
    expect(taken).toHaveBeenCalledTimes(through ? 1 : 0);
  });

  test("the owner may take out what is set aside, and is told; the agent may not", () => {
    const waiting = finding({ set_aside: "the plan" });
    expect(ask({ by: "user", cmd: "remove" }, waiting)).toBeNull();
    expect(taken.mock.calls).toEqual([
      [
        [
          {
            event: "a1",
            deed: "a1",
            key: "a1#x",
            words: "a lot sold",
            how: "remove",
            why: "set aside, waiting on: the plan",
          },
        ],
      ],
    ]);
    expect(ask({ by: "merro", cmd: "remove" }, waiting)).not.toBeNull();
    expect(
      ask({ by: "user", cmd: "move", why: "see 214/37" }, waiting, finding({ key: "a1#y", words: "a way" })),
    ).toBeNull();
    expect(taken.mock.calls[0]![0].map(({ why }: Fields) => why)).toEqual([
      "set aside, waiting on: the plan",
      "see 214/37",
    ]);
  });
});

describe("an origin", () => {
  const searched = { id: "s1", about: "a1", direction: "back" };
  const ask = (rows: string, more: Record<string, Fields> = {}, placed?: unknown, date?: string) =>
    originProblem(sketch(rows, more), "A", placed, "job.chain", date);
  const plan = { a2: { kind: "plan" } };
  const two = "A: 1900 Roe > Day; 1850 >";

  test.each<[string | null, string, Record<string, Fields>, unknown?, string?]>([
    ["Not now: line A already has its origin, a1 (1900).", "A: 1900 >", { a1: { kind: "origin" } }],
    ["Not now: line A has no deed of its own", "A: 1900 Roe > Day", { a1: { status: "missing" } }],
    ["finds nothing earlier. Next: search the index back", "A: 1900 Roe > Day", {}],
    [null, "A: 1900 >", { a1: { kind: "plan" } }],
    [
      "dated as the deed or plan its land began with, 1900 or 1850, not 1851. Next: give --date 1900.",
      two,
      plan,
      null,
      "1851",
    ],
    ["an origin needs --placed", two, plan, "not json", "1850-01"],
    ["isn't in a1's filed text", two, plan, { quote: "somewhere else" }],
    [null, two, plan, '{"quote": "lot of land"}'],
  ])("%s", (message, rows, more, placed, date) => {
    const problem = ask(rows, more, placed, date);
    if (message === null) expect(problem).toBeNull();
    else expect(problem).toContain(message);
  });

  test("needs the oldest deed's filed pages", () => {
    agent.rows = [{ by: "filed", where: "description" }];
    expect(ask(two, plan, { quote: "lot of land" })).toContain(
      "page text isn't filed, so its own words can't be quoted",
    );
  });

  test("tells why the search recorded closes nothing", () => {
    const doc = { ...sketch("A: 1900 Roe > Day"), searches: [searched] };
    expect(originProblem(doc, "A", null)).toContain(" (the search recorded: ");
  });
});

test("a line's oldest deed is dated, if any is, and known from its own record", () => {
  const doc = sketch("A: 1900 Roe > Day; 1890 Lee > Roe; 1880 Hall > Lee; 1870 >", {
    a1: { date: "" },
    a3: { status: "missing" },
    a4: { kind: "plan" },
  });
  expect(oldestDeedOn(doc, "A")?.id).toBe("a2");
});

test("a document is picked by its place or by how its sha256 begins", () => {
  const event = {
    id: "a1",
    documents: [
      { path: "a", sha256: "1234ff" },
      { path: "b", sha256: "12ab" },
    ],
  } as EventRecord;
  const picked = (which?: unknown) => pickDocument(event, which).path;
  expect([picked(), picked(true), picked(2), picked("12ab"), picked("1234f")]).toEqual(["a", "a", "b", "b", "a"]);
  expect(() => picked("1234")).toThrow("Event a1 has 2 documents; there is no document 1234.");
  expect(() => picked("12a")).toThrow('No document "12a" on a1.');
  expect(() => pickDocument({ id: "a1" } as EventRecord)).toThrow("Event a1 has no document to annotate.");
});
