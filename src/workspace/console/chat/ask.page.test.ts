/*
 * Sends questions through a made-up console, whose handlers answer by route in the server's place,
 * and reads the outcome off the last message in the store. The endings covered are a job whose
 * start is answered with an offline error, and a chat stream that runs out of length.
 */
import { expect, test } from "vitest";
import { ApiError } from "../../../store";
import { madeUpConsole } from "../made-up-console.fixture";

const MAP = "A/a.deedmap";

test("a job that started though its answer was lost is followed all the same", async () => {
  const record = { id: "j1", status: "working", turns: 1, updated: Date.now() / 1000, project: { map: MAP } };
  const jobs: object[] = [];
  const made = madeUpConsole({
    "POST jobs": () => {
      // The record joins the list before the throw, so the start fails for the page while GET jobs
      // shows j1 from then on.
      jobs.push(record);
      throw new ApiError("Corvane can't reach its server right now.", { offline: true });
    },
    "GET jobs": () => ({ jobs }),
    "GET job": () => ({ ...record, status: "done", summary: "All found.", events: [] }),
  });
  const { parts, map } = made;
  Object.assign(parts.connection.merroState, { state: "ok" });
  await map.open(MAP);
  parts.auto.setAuto(true);
  await parts.asking.askMerro("Research lot 7");
  await expect.poll(() => parts.store.messages.at(-1)).toMatchObject({ job: { id: "j1", status: "done" } });
  expect(parts.store.messages.at(-1)).not.toHaveProperty("error");
  // The question and its one reply: following the found job must not add another.
  expect(parts.store.messages).toHaveLength(2);
});

test("a reply that the model had no room to end says that it was cut off", async () => {
  const chunk = { choices: [{ delta: { content: "1901 Howe to Quist; 1922 Quist to" }, finish_reason: "length" }] };
  const { parts } = madeUpConsole({
    "POST chat": () => new Response(`data: ${JSON.stringify(chunk)}\n\ndata: [DONE]\n\n`),
  });
  await parts.asking.askMerro("Name the chain");
  expect(parts.store.messages.at(-1)).toMatchObject({ error: expect.stringContaining("cut off") });
});
