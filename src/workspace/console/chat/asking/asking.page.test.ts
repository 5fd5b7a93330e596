/*
 * Runs questions from askMerro to their end in a made-up console, where handlers keyed by route
 * stand for the server, and checks what is left in the store, the chat log, the message box and
 * the list of sent requests. Most of the cases break the usual course midway: an answer is lost or
 * held back, a stream falls silent, an upload fails or hangs, or the owner stops. Held promises
 * and open streams fix the moment at which that happens, so the order of steps inside a test
 * matters.
 */
import { expect, test, vi } from "vitest";
import { nextTurn } from "../../../../base";
import { ApiError } from "../../../../store";
import { madeUpConsole } from "../../made-up-console.fixture";

const MAP = "A/a.deedmap";

test("a job that started though its answer was lost is followed all the same", async () => {
  const record = { id: "j1", status: "working", turns: 1, updated: Date.now() / 1000, project: { map: MAP } };
  const jobs: object[] = [];
  const made = madeUpConsole({
    "POST jobs": () => {
      // Pushed before the error is thrown: the job exists on the server's side although its start
      // looks failed to the page.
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

test("what was stopped while a job's server had it isn't asked as a plain question either", async () => {
  // Takes the resolver of the held POST job/reply, so that the test decides when the job's server
  // answers.
  let hear = (_: unknown) => {};
  const { parts, sent } = madeUpConsole({ "POST job/reply": () => new Promise((answer) => (hear = answer)) });
  // A job that waits for an answer draws the next message to itself, which is why the question
  // goes to POST job/reply first and not to POST chat.
  const job = { id: "j1", status: "waiting", n: 0, turns: 1 } as const;
  parts.store.messages.push({ role: "merro", content: "Which lot?", at: 1, elapsed: 1, job });
  const asked = parts.asking.askMerro("What is a quitclaim deed?");
  const routes = () => sent.map(([route]) => route);
  await expect.poll(routes).toContain("POST job/reply");
  parts.asking.stopLive();
  // This answer says that the words are a plain question after all. It comes after the stop, so
  // going on to POST chat now would ask what the owner has called off.
  hear({ chat: true });
  await asked;
  expect(routes()).not.toContain("POST chat");
  expect(parts.store.messages.at(-1)).toMatchObject({ stopped: true });
});

test("what a line brings that stood still isn't said twice, once the server's record had it", async () => {
  // Only the timers and performance are faked, so that a long silence passes at once; Date keeps
  // the real time.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "performance"] });
  let line!: ReadableStreamDefaultController;
  // The stream's constructor calls start at once, so line is set before the first say.
  const body = new ReadableStream({ start: (opened) => void (line = opened) });
  const say = (chunk: object) => line.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(chunk)}\n\n`));
  const word = (content: string) => ({ choices: [{ delta: { content } }] });
  const { parts, sent } = madeUpConsole({
    "POST chat": () => new Response(body),
    "GET chat/turn": () => ({ running: false, ended: "done", content: "One, two and three." }),
  });
  const asked = parts.asking.askMerro("Count");
  say({ corvane_turn: { id: "t1" } });
  say(word("One, "));
  // Lets time pass a second at a time until the page asks for the turn's record, so the test
  // needn't know how long a silent line is borne.
  while (sent.every(([route]) => route !== "GET chat/turn")) {
    await vi.advanceTimersByTimeAsync(1000);
    await nextTurn();
  }
  // The wait of 50 ms below needs a real setTimeout; a faked one would never fire by itself.
  vi.useRealTimers();
  await asked;
  // The record has already given the full text. Added to it, these words would make "One, two and
  // three.two and three."
  say(word("two and three."));
  await new Promise((read) => setTimeout(read, 50));
  expect(parts.store.messages.at(-1)).toMatchObject({ content: "One, two and three." });
});

test("what was asked after the sign-in had run out is the owner's again, its file too", async () => {
  const signedOut = () => {
    throw new ApiError("Sign in again.", { status: 401, signedOut: true });
  };
  const { parts, chat } = madeUpConsole({ "POST upload": signedOut, "POST chat": signedOut });
  await parts.asking.askMerro("Read this deed", [new File(["Know all"], "deed.txt")]);
  expect([chat.input.value, parts.form.pending.map(({ name }) => name)]).toEqual(["Read this deed", ["deed.txt"]]);
});

test("a question that is stopped while its file goes up is the owner's again", async () => {
  // Answers in the order of the uploads: the first never settles, the second succeeds.
  const uploads: unknown[] = [new Promise(() => {}), { name: "plan.tif", size: 3, path: "/u/plan.tif" }];
  const { parts, chat, sent } = madeUpConsole({
    "POST upload": () => uploads.shift(),
    "POST chat": () => new Response('data: {"choices": [{"delta": {"content": "Told"}}]}\n\ndata: [DONE]\n\n'),
  });
  const asked = parts.asking.askMerro("Read this plan", [new File(["..."], "plan.tif")]);
  // One answer left means that the first upload has been asked for and now hangs, which is the
  // moment to stop.
  await expect.poll(() => uploads).toHaveLength(1);
  parts.asking.stopLive();
  await asked;
  // The log keeps the question and its stopped reply but no file name, since the file never
  // arrived.
  expect(chat.log.textContent).toBe("Read this planStopped.");
  expect(sent.map(([route]) => route)).not.toContain("POST chat");
  const { pending } = parts.form;
  expect([chat.input.value, pending.map(({ name }) => name)]).toEqual(["Read this plan", ["plan.tif"]]);
  // Sends just what the form gave back, which uses the second upload answer and shows that the
  // returned file can still be sent.
  await parts.asking.askMerro(chat.input.value, pending);
  expect(chat.log.textContent).toMatch(/^Read this plan.*plan.tif.*Told$/);
});

test("a question that goes without a file says why, also once that is no news any more", async () => {
  const { parts, chat } = madeUpConsole({
    "POST upload": () => {
      throw new ApiError("Too large.", { status: 413 });
    },
    "POST chat": () => new Response('data: {"choices": [{"delta": {"content": "Told"}}]}\n\ndata: [DONE]\n\n'),
  });
  await parts.asking.askMerro("Read this deed", [new File(["Know all"], "deed.txt")]);
  // The text of neighbouring elements is joined without a space: the question "Read this deed"
  // runs straight into the notice about deed.txt.
  expect(chat.log.firstElementChild!.textContent).toBe("Read this deeddeed.txt wasn't sent: Too large.");
});

test("a stop reaches the server also from a browser that keeps nothing", async () => {
  const chunk = 'data: {"corvane_turn": {"id": "t1"}}\n\n';
  // The stream is never closed, so the turn is still running when the stop comes.
  const body = () => new ReadableStream({ start: (line) => line.enqueue(new TextEncoder().encode(chunk)) });
  const { parts, sent } = madeUpConsole({ "POST chat": () => new Response(body()), "POST chat/stop": () => ({}) });
  // Replaced on the prototype, so localStorage and sessionStorage both refuse to write, and the
  // stop can't depend on anything stored.
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("Full", "QuotaExceededError");
  });
  const asked = parts.asking.askMerro("Who owns lot 7?");
  // The stop request names the turn, so the test waits until its id has come over the stream.
  await expect.poll(() => parts.asking.live?.msg.turn).toBe("t1");
  parts.asking.stopLive();
  await asked;
  await expect.poll(() => sent).toContainEqual(["POST chat/stop", { id: "t1" }]);
  full.mockRestore();
});
