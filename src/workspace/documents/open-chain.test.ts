import { expect, test, vi } from "vitest";
import { deeds } from "../deeds.fixture";
import { createOpenChain } from "./open-chain";

const nobody = () => ({ shown: vi.fn(), failed: vi.fn() });
const DEEDS = deeds({ "d1 1950": [[]] });

test("what a save sends back is the time of the read that gave the document, not that of the save before", async () => {
  const apiJSON = vi.fn().mockResolvedValue({ path: "/a.chain", mtime: 1, writable: true, doc: DEEDS });
  const note = vi.fn();
  const open = createOpenChain({ storage: { apiJSON }, versions: { note } }, nobody);
  await open.read("/A.chain"); // on Windows that is the same file
  open.saved(2, { n: 7, id: "x" });
  apiJSON.mockRejectedValue(new Error("busy"));
  await open.reload();
  expect(open).toMatchObject({ path: "/a.chain", mtime: 1, newestMtime: 2, writable: true, doc: DEEDS });
  expect(note).toHaveBeenLastCalledWith("/a.chain", { n: 7, id: "x" });
});

test("a chain with errors is open, but has no graph", async () => {
  const doc = { ...DEEDS, events: "none" };
  const apiJSON = vi.fn().mockResolvedValue({ path: "/a.chain", mtime: 1, doc });
  const open = createOpenChain({ storage: { apiJSON }, versions: { note: vi.fn() } }, nobody);
  await open.read("/a.chain");
  expect([open.path, open.doc, open.graph]).toEqual(["/a.chain", doc, null]);
});
