/** The chain views: a date dragged across two centuries has a frame's time for each step. */
import "../src/page/styles/index.css";
import { ChainView, DocViewer, Timeline, TitleFlow } from "../src/views";
import { madeUpChain } from "./made/chain";
import { annotationsOn, madeUpPage } from "./made/page";
import { median, tellWithin, timeOf } from "./shared/figures";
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
flow.setChain(madeUpChain({ instruments: 3000, lots: 250 }), "b.chain");
tellWithin(`Title Flow: ${flow.sheets.length} sheets, 3,000 instruments, a step`, await dragged(), FRAME_MS);

const page = madeUpPage(8000);
const annotations = annotationsOn(page, 300);
const locating: number[] = [];
for (let round = 0; round < 9; round++) {
  locating.push(await timeOf(() => DocViewer.locateQuotes(page, annotations)));
}
tellWithin("locateQuotes: 8,000 characters, 300 annotations", median(locating), 50);
document.title = "done";
