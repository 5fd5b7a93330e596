import { beforeEach, expect, test } from "vitest";
import { Chain } from "../../chain";
import { chain, madeUpWorkspace } from "../workspace.fixture";
import { install } from "./documents";

let ws: ReturnType<typeof madeUpWorkspace>;
let answers: ((answer: unknown) => void)[];
beforeEach(() => {
  ws = madeUpWorkspace();
  install(ws);
  ws.chain.path = "/jobs/a/a.chain";
  ws.chain.graph = Chain.build(chain({ "d1 1950-06-03": [[]], "d2 1980": [[]] }));
  ws.timeline.setRange(1850, 2026);
  answers = [];
  ws.apiJSON.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
});

const eventOf = (id: string) => ws.chain.graph!.events.get(id)!;
const found = (name: string) => ({ files: { [`/jobs/a/${name}`]: { url: name } } });

test("of two deeds clicked one after the other the second shows, whichever is found last", async () => {
  const opened = [ws.openDocuments(eventOf("d1")), ws.openDocuments(eventOf("d2"))];
  answers[1]!(found("d2-0.pdf"));
  answers[0]!(found("d1-0.pdf"));
  await Promise.all(opened);
  expect(ws.docViewer.show).toHaveBeenCalledTimes(1);
  expect(ws.docViewer.show).toHaveBeenCalledWith(expect.objectContaining({ title: "1980 · deed" }));
  expect(ws.link.opened).toHaveBeenLastCalledWith("d2");
  expect(ws.timeline.mark).toMatchObject({ event: "d2", key: 1980, label: "Recorded 1980" });
});

test("a deed whose document isn't in the library shows so, and marks no date", async () => {
  const opened = ws.openDocuments(eventOf("d1"));
  answers[0]!({ files: {} });
  await opened;
  expect(ws.docViewer.show).toHaveBeenCalledWith(
    expect.objectContaining({ docs: [expect.objectContaining({ file: null })] }),
  );
  expect(ws.timeline.mark).toBeNull();
});
