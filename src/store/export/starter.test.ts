import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { loadChainEditing } from "../../chain";
import type { ChainDoc, MapDoc } from "../../chain/types";
import type { Json } from "../project/json";
import { pack } from "../project/pack";
import { storeOf, textsIn } from "../project/store.fixture";
import { unpack } from "../project/unpack";

const SAMPLES = join(import.meta.dirname, "../../../samples");
const JOB = "deedmaps/mount-desert-tax-map-3";
const CHAIN = `${JOB}/lots-abc.chain`;

const Chain = await loadChainEditing();

test("the starter job exported for one lot opens whole, with its own deeds as written and no word of the others", async () => {
  const contents: Record<string, unknown> = {};
  for (const folder of [JOB, "library"]) {
    const from = join(SAMPLES, folder.replace("deedmaps/", ""));
    for (const name of readdirSync(from)) contents[`${folder}/${name}`] = readFileSync(join(from, name));
  }
  const chain: Json = JSON.parse(String(contents[CHAIN]));
  contents[CHAIN] = { ...chain, target: "Map 3 Lot 17" };
  const { bytes, leftOut } = await pack(storeOf(contents), `/outbox/${JOB}/tax-map-3.deedmap`, { finished: true });

  const client = storeOf();
  expect(await unpack(client, bytes)).toMatchObject({ damaged: [], missing: [] });
  const texts = textsIn(client);
  const [theirs, map]: Json[] = [CHAIN, `${JOB}/tax-map-3.deedmap`].map((path) =>
    JSON.parse(texts[`/outbox/${path}`]!),
  );
  expect(Chain.validate(theirs)).toEqual({ ok: true, issues: [] });
  expect(Chain.brokenLinks(theirs as ChainDoc, map as MapDoc)).toEqual([]);

  const kept = new Set(theirs!.events.map(({ id }: Json) => id));
  const words = ({ id, date, grantor, grantee, description, instrument, sources }: Json) =>
    JSON.stringify({ id, date, grantor, grantee, description, instrument, sources });
  expect(theirs!.events.map(words)).toEqual(chain.events.filter(({ id }: Json) => kept.has(id)).map(words));

  const gone = [...chain.events, ...chain.asides].map(({ id }: Json) => id).filter((id: string) => !kept.has(id));
  const written = new Set(JSON.stringify([theirs, map]).match(/[\w-]+/g));
  expect(leftOut!.lines.length).toBeGreaterThan(0);
  expect([...gone, ...leftOut!.lines].filter((id) => written.has(id))).toEqual([]);
});
