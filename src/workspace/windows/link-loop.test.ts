import { beforeEach, expect, test } from "vitest";
import { Chain } from "../../chain";
import type { LotHit } from "../../deedmap/types";
import { chain, madeUpWorkspace, words } from "../workspace.fixture";
import { install } from "./link-loop";

const wall = { kind: "line", id: "l1", name: "the wall", layer: "lots" } as LotHit;
const lot = { kind: "parcel", id: "L1", name: "Lot 1", layer: "lots" } as LotHit;

let ws: ReturnType<typeof madeUpWorkspace>;
beforeEach(() => {
  ws = madeUpWorkspace();
  install(ws);
  // Each document numbers its own words, so the deed and its plan both have an "n1".
  ws.chain.graph = Chain.build(
    chain({
      "d1 1950": [[words("n1", "monument", "m1")], [words("n1", "line", "l1")]],
      "d2 1980": [[words("n1", "line", "l1")]],
    }),
  );
});

test("pointing at a line rings the deeds that describe it, and pointing at a lot lights its branch", () => {
  ws.link.mapHover(wall);
  expect(ws.chainView.highlightEvents).toHaveBeenLastCalledWith(["d2", "d1"]);
  expect(ws.chainView.highlightBranch).toHaveBeenLastCalledWith(null);
  ws.link.mapHover(lot);
  expect(ws.chainView.highlightEvents).toHaveBeenLastCalledWith([]);
  expect(ws.titleFlow.highlightBranch).toHaveBeenLastCalledWith("L1");
});

test("a link to words on a deed's plan opens the plan, also when the deed has words of that number", () => {
  const place = { event: "d1", annotation: "n1", kind: "line", id: "l1" };
  ws.link.open(place);
  expect(ws.chainView.select).toHaveBeenCalledWith("d1", { keepTimeline: true });
  ws.link.opened("d1");
  expect(ws.docViewer.openDocument).toHaveBeenLastCalledWith(1, "n1");

  ws.link.open({ ...place, kind: "monument", id: "m1" }); // open already: only the page turns
  expect(ws.chainView.select).toHaveBeenCalledTimes(1);
  expect(ws.docViewer.openDocument).toHaveBeenLastCalledWith(0, "n1");
});

test("a file opened on its own never passes for the selected deed", () => {
  ws.link.open({ event: "d1", annotation: "n1" });
  ws.link.opened("d1");
  ws.link.opened(null);
  ws.link.open({ event: "d1", annotation: "n1" });
  expect(ws.chainView.select).toHaveBeenCalledTimes(2);
});

test("clicked words keep their line lit until they are clicked again", () => {
  const clicked = words("n1", "line", "l1");
  ws.link.annClick(clicked);
  ws.link.annHover(null);
  expect(ws.deedmap.setLotHighlight).toHaveBeenLastCalledWith({ kind: "line", ids: ["l1"] });
  expect(ws.deedmap.focusLot).toHaveBeenCalledTimes(1);
  ws.link.annClick(clicked);
  expect(ws.deedmap.setLotHighlight).toHaveBeenLastCalledWith(null);
});

test("an owner's clicks go through the deeds that name them, beginning with the one that vested them", () => {
  const mention = (event: string) => ({ event, document: 0, annotation: "n1" });
  ws.titleFlow.mentions.mockReturnValue([mention("d2"), mention("d1")]);
  for (let click = 0; click < 3; click++) ws.link.ownerClick("after:d1");
  expect(ws.chainView.select.mock.calls.map(([id]) => id)).toEqual(["d1", "d2", "d1"]);
});
