import { expect, test } from "vitest";
import { CorvaneProject } from "./index";
import { storeOf, textsIn } from "./store.fixture";

const MAP = "/outbox/deedmaps/job/job.deedmap";

test("a project packed in the page can be saved as a file and opened again", async () => {
  const store = storeOf({ [MAP]: { title: "Howe Farm" }, "deedmaps/job/plan.pdf": "plan" });
  const { bytes, name } = await CorvaneProject.pack(store, MAP);
  const saved = await new File([bytes], name).arrayBuffer();
  const opened = storeOf();
  await CorvaneProject.unpack(opened, new Uint8Array(saved));
  expect(textsIn(opened)).toMatchObject(textsIn(store));
});
