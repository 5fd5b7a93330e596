import { afterEach, expect, test, vi } from "vitest";
import { sketch } from "../../sketch.fixture";
import { landOf, useDeedReadings } from "./streets";

/** The agent's tools, made up: what each deed's reading says, and the words on its pages. */
const agent = vi.hoisted(() => ({
  on: true,
  readings: {} as Record<string, unknown>,
  asked: [] as string[],
}));

vi.mock("../../host", async (original) => ({
  ...(await original<typeof import("../../host")>()),
  host: () => ({
    path: { join: (...parts: string[]) => parts.join("/") },
    load: () => ({
      readingsOn: () => agent.on,
      readingsContext: (file: string) => file,
      loadReading: (_: unknown, [id]: string[]) => agent.readings[id!],
      quoteStands: (_: unknown, quote: string) => quote === "on its page",
    }),
  }),
}));
vi.mock("../words/gap-tool", () => ({
  skillGaps: () => ({
    ownWords: (_file: string, _doc: unknown, ids: string[]) => {
      agent.asked.push(...ids);
      return ids;
    },
  }),
}));

const doc = sketch("A: 1900 Roe > Day; 1910 Day > Fry");
const sidesOf = (id: string) => Object.fromEntries(landOf(doc, { id }, "on the east side of Elm Road").sides);

afterEach(() => useDeedReadings());

test("with readings on, a deed's reading tells where it lies, by words that stand on its pages", () => {
  agent.readings.a1 = {
    place: {
      streets: [
        { street: "Elm Rd.", side: "north", quote: "made up" },
        { street: "Elm Road", side: "west", quote: "on its page" },
        { street: "Oak Street", side: "up", quote: "on its page" },
        { street: 5 },
      ],
    },
  };
  expect(sidesOf("a1")).toEqual({ "elm road": "east" });
  useDeedReadings("job.chain");
  expect(sidesOf("a1")).toEqual({ "elm road": "west" });
  expect(landOf(doc, { id: "a1" }, "").streets).toEqual(new Set(["elm road", "oak street"]));
  expect(agent.asked).toEqual(["a1"]);
});

test("a deed without a reading, and every deed with readings off, is read from its words", () => {
  useDeedReadings("job.chain");
  expect(sidesOf("a2")).toEqual({ "elm road": "east" });
  agent.on = false;
  useDeedReadings("job.chain");
  expect(sidesOf("a1")).toEqual({ "elm road": "east" });
});
