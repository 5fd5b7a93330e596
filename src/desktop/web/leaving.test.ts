import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { pageScript } from "../../../scripts/page-scripts.mjs";
import { SECRET, SITES, SOUGHT } from "./made-up-sites.fixture";
import { sitesVisited } from "./sites-visited.fixture";

// Sites that sign their owner in as registries do, in a real Chromium. Then their records are searched, and all that leaves
// the device is looked through for what was typed or shown while signing in.
const scripts = vi.hoisted(() => new Map<string, string>());
vi.mock("./page-scripts", () => ({ pageScript: (name: string) => scripts.get(name) }));

let sites: Awaited<ReturnType<typeof sitesVisited>>;
const logs = (["log", "warn", "error", "info", "debug"] as const).map((kind) => vi.spyOn(console, kind));

beforeAll(async () => {
  scripts.set("recorder", await pageScript("recorder.ts", "recorder"));
  scripts.set("pairs", await pageScript("pairs.ts", "pairs"));
  scripts.set("fees", await pageScript("fee-boxes.ts", "feeBoxes"));
  sites = await sitesVisited();
});

afterAll(() => sites?.end());

const letters = (text: string) => text.toLowerCase().replace(/[^a-z\d]/g, "");

/** The planted secrets that can be read in what leaves: whole, in any writing, or a sign at a time. */
function secretsIn(leaves: unknown): string[] {
  const texts: string[] = [];
  const byName: Record<string, string> = { value: "", name: "", text: "" };
  JSON.stringify(leaves, (name, value) => {
    if (typeof value !== "string") return value;
    if (name in byName) byName[name] += value;
    const codes = value.match(/[\w+/-]{8,}/g) ?? [];
    texts.push(value, ...codes.map((code) => Buffer.from(code, "base64").toString()));
    return value;
  });
  const read = [...texts, ...Object.values(byName)].map(letters);
  return Object.values(SECRET).filter((secret) => read.some((text) => text.includes(letters(secret))));
}

test.concurrent.each(Object.keys(SITES))("%s: no secret leaves, and what is searched for does", async (name) => {
  const { answers, ...leaves } = await sites.leavesOf(name);
  expect(secretsIn({ ...leaves, logged: logs.flatMap(({ mock }) => mock.calls) })).toEqual([]);
  expect(answers).toEqual([
    expect.objectContaining({ sent: expect.any(Number) }),
    expect.objectContaining({ ok: true }),
  ]);
  const [lessons, demonstrations] = [leaves.lessons, leaves.demonstrations].map((sent) => JSON.stringify(sent));
  for (const [field, value] of Object.entries(SOUGHT)) {
    for (const sent of [lessons, demonstrations]) expect(sent).toContain(`"value":"${value}"`);
    expect(demonstrations).toContain(`${field}=${value}`); // what the site was asked
  }
});
