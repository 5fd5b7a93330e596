/** The chain views: a date dragged across two centuries has a frame's time for each step. */
import "../src/page/styles/index.css";
import { Chain } from "../src/chain";
import { ChainView, DocViewer, Timeline, TitleFlow } from "../src/views";
import { createOpenChain } from "../src/workspace/documents/open-chain";
import { madeUpChain } from "./made/chain";
import { annotationsOn, madeUpPage } from "./made/page";
import { madeUpScan } from "./made/scan";
import { median, race, tell, tellWithin, timeOf } from "./shared/figures";
import { frameTime, quiet } from "./shared/frames";

const FRAME_MS = 16;
const STEPS = 60;

const timeline = Timeline.create();

async function dragged(): Promise<number> {
  const { min, max } = timeline;
  const times: number[] = [];
  await quiet(500);
  for (let step = 0; step <= STEPS; step++) {
    times.push(await frameTime(() => timeline.set(max! - ((max! - min!) * step) / STEPS, "drag")));
  }
  return median(times);
}

function newPane(): HTMLElement {
  const pane = document.createElement("div");
  pane.style.cssText = "position: fixed; inset: 0; display: flex; flex-direction: column";
  document.body.replaceChildren(pane);
  return pane;
}

const lots = ChainView.attach({ el: newPane(), timeline });
const chain = madeUpChain({ instruments: 3000, lots: 400 });
lots.setChain(chain, "a.chain");
const { min, max } = lots.range()!;
timeline.setRange(min, max);
tellWithin("Chain of Title: 400 lots, 3,000 instruments, a step", await dragged(), FRAME_MS);

const flow = TitleFlow.attach({ el: newPane(), timeline });
flow.setChain(madeUpChain({ instruments: 3000, lots: 130 }), "b.chain");
flow.fit();
tellWithin(`Title Flow: ${flow.sheets.length} sheets in sight, a step`, await dragged(), FRAME_MS);
flow.zoom(60);
flow.showLot("L90");
tellWithin("Some of them large enough to read, a step", await dragged(), FRAME_MS);

const doc = madeUpChain({ instruments: 5000 });
const storage = { apiJSON: async () => ({ path: "c.chain", mtime: 1, doc }) as never };
const open = createOpenChain({ storage, versions: { note() {} } }, () => ({
  shown(_, __, graph) {
    for (const view of [lots, flow]) view.setChain(doc, "c.chain", graph);
  },
  failed: (why) => console.log(why),
}));
await open.read("c.chain");
const { build } = Chain;
let builds = 0;
Chain.build = (...given) => {
  builds++;
  return build(...given);
};
await open.read("c.chain");
tellWithin("5,000 instruments read again in every window, built", builds, 1, "times");
Chain.build = build;

const page = madeUpPage(8000);
const [all, some] = [300, 150].map((count) => annotationsOn(page, count));
const locating = await race(
  () => DocViewer.locateQuotes(page, all!),
  () => DocViewer.locateQuotes(page, some!),
);
tell("300 annotations on a page of 8,000 characters", locating, "of 150", 2.5);

const pane = newPane();
pane.style.right = "auto";
pane.style.width = "520px";
const viewer = DocViewer.attach({ el: pane });
const scan = await madeUpScan(25);
const sheets = () => [...pane.querySelectorAll(".doc-page")];

const drawnAfter = (page: number) =>
  timeOf(async () => {
    while (!sheets()[page]?.querySelector("canvas")) await new Promise(requestAnimationFrame);
  });

async function openedScan(): Promise<number> {
  const file = { url: URL.createObjectURL(scan), mime: "application/pdf", name: "" };
  await viewer.show({ title: "", docs: [{ path: "", file }] });
  return drawnAfter(0);
}

async function draggedToEnd(): Promise<number> {
  await openedScan();
  for (const sheet of sheets()) {
    sheet.scrollIntoView();
    await quiet(20);
  }
  return drawnAfter(24);
}

const ends: number[] = [];
const firsts: number[] = [];
for (let round = 0; round < 5; round++) {
  ends.push(await draggedToEnd());
  firsts.push(await openedScan());
}
const atEnd = { ours: median(ends), reference: median(firsts) };
tell("A scan's last page, dragged to past 24 others", atEnd, "its first", 2.5);

document.title = "done";
