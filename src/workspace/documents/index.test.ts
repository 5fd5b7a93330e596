import { beforeEach, expect, test, vi } from "vitest";
import { Chain } from "../../chain";
import { Timeline } from "../../views";
import type { Viewer, ViewerEntry } from "../../views/types";
import { deeds } from "../deeds.fixture";
import { createDocuments, type Documents } from ".";

const graph = Chain.build(deeds({ "d1 1950-06-03": [[]], "d2 1980": [[]] }));
const eventOf = (id: string) => graph.events.get(id)!;
const found = (name: string) => ({ files: { [`/jobs/a/${name}`]: { url: name } } });

const timeline = Timeline.create();
let documents: Documents;
let answers: ((answer: unknown) => void)[];
const show = vi.fn(async (_: ViewerEntry) => {});
const opened = vi.fn();
beforeEach(() => {
  vi.clearAllMocks();
  timeline.setRange(1850, 2026);
  answers = [];
  const apiJSON = (): Promise<never> => new Promise((resolve) => answers.push(resolve as (answer: unknown) => void));
  const ws = {
    ...{ storage: { apiJSON }, settings: { set: () => true }, toast: vi.fn(), timeline },
    ...{
      chain: { path: "/jobs/a/a.chain", graph },
      titleFlow: { select() {} },
      docViewer: { show } as unknown as Viewer,
    },
  };
  documents = createDocuments(ws, () => ({ link: { opened } }));
});

test("of two deeds clicked one after the other the second shows, whichever is found last", async () => {
  const both = [documents.open(eventOf("d1")), documents.open(eventOf("d2"))];
  answers[1]!(found("d2-0.pdf"));
  answers[0]!(found("d1-0.pdf"));
  await Promise.all(both);
  expect(show).toHaveBeenCalledTimes(1);
  expect(show).toHaveBeenCalledWith(expect.objectContaining({ title: "1980 · deed" }));
  expect(opened).toHaveBeenLastCalledWith("d2");
  expect(timeline.mark).toMatchObject({ event: "d2", key: 1980, label: "Recorded 1980" });
});

test("a deed whose document isn't in the library shows so, and marks no date", async () => {
  const opening = documents.open(eventOf("d1"));
  answers[0]!({ files: {} });
  await opening;
  expect(show).toHaveBeenCalledWith(expect.objectContaining({ docs: [expect.objectContaining({ file: null })] }));
  expect(timeline.mark).toBeNull();
});
