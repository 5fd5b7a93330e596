import type { OnBeforeRequestListenerDetails } from "electron";
import { expect, test } from "vitest";
import { keepCookie } from "../secrets";
import { createSteps } from "../steps";
import { madeUpTab, typedInPrivate } from "../tab.fixture";
import { bodyOf, cleanPairs, createDemonstrations, goalOf } from ".";

test.each([
  ["registry", { shape: "book_page", book: " 12\t A ", page: "3" }, { shape: "book_page", book: "12 A", page: "3" }],
  ["registry", { shape: "book_page", book: "1".repeat(41), page: "3" }, null],
  ["registry", { shape: "book_page", book: "-1", page: "3" }, null],
  ["registry", { shape: "name", name: "Åse O'Neil", text: "x" }, { shape: "name", name: "Åse O'Neil", text: "x" }],
  ["registry", { shape: "name", name: "4 Elm" }, null],
  ["assessor", { shape: "address", address: "4 Elm #2" }, { shape: "address", address: "4 Elm #2" }],
  ["plans", { shape: "docket", docket: "1" }, null],
  ["other", { shape: "other" }, null],
  ["other", { shape: "other", text: "y".repeat(250) }, { shape: "other", text: "y".repeat(200) }],
  ["registry", { shape: "toString" }, null],
])("%s: %j", (kind, given, goal) => {
  expect(goalOf(given, kind)).toEqual(goal);
});

const body = (text: string) => bodyOf([{ bytes: Buffer.from(text) } as never]);

test.each([
  [
    '{"book":1,"deep":{"a":1},"password":"x"}',
    "json",
    [
      { name: "book", value: "1" },
      { name: "password", secret: "password" },
    ],
  ],
  ["[1]", "json", []],
  ["{oops", "text", undefined],
  [
    "a=1&card=4111",
    "form",
    [
      { name: "a", value: "1" },
      { name: "card", secret: "payment" },
    ],
  ],
  [
    '--b\r\nContent-Disposition: form-data; name="a"\r\n\r\n1\r\n--b\r\nContent-Disposition: form-data; name="f"; filename="x"\r\nContent-Type: text/plain\r\n\r\nsecret\r\n--b--',
    "multipart",
    [
      { name: "a", value: "1" },
      { name: "f", value: "" },
    ],
  ],
  ["x".repeat(65_537), "other", undefined],
])("a body reads as its fields (%#)", (text, kind, form) => {
  expect(body(text)).toEqual(form === undefined ? { body: kind } : { body: kind, form });
});

test("a file is never read", () => {
  expect(bodyOf([{ file: "/etc/passwd" } as never])).toEqual({ body: "other" });
});

test("a label keeps its place when its value is secret", () => {
  const list = [{ label: "PIN", value: "12-4" }, { label: "Map" }, { label: "Lot", value: "abcdef" }];
  expect(cleanPairs(list, (value) => value === "abcdef")).toEqual([
    { label: "PIN", value: "12-4" },
    { label: "Map", value: "" },
    { label: "Lot", secret: "hidden" },
  ]);
  expect(
    cleanPairs(
      [
        { label: "PIN", value: "1" },
        { label: "Account Number", value: "2" },
      ],
      () => false,
    ),
  ).toEqual([
    { label: "PIN", secret: "password" },
    { label: "Account Number", secret: "payment" },
  ]);
});

const asked = (url: string, more: object = {}): OnBeforeRequestListenerDetails =>
  ({ url, webContentsId: 7, resourceType: "xhr", method: "GET", ...more }) as never;

test("a search shown goes to the agent whole, without a secret in any byte", async () => {
  const { tab, host, request, wc } = madeUpTab();
  const steps = createSteps(host);
  const demos = createDemonstrations(host, steps);
  tab.recording = false;
  const goal = { shape: "map_lot", map: "1", lot: "2" };
  expect(await demos.demo("d-1", { goal, kind: "barber" })).toMatchObject({ say: "Say what kind of site it is." });
  expect(await demos.demo("d-1", { goal: { shape: "docket" }, kind: "assessor" })).toHaveProperty("error", "refused");
  expect(await demos.demo("d-1", { goal, kind: "assessor" })).toEqual({ ok: true });

  typedInPrivate(tab, "hunter2");
  demos.capture(
    asked("https://api.howe.example/find?session=abc", {
      method: "post",
      uploadData: [{ bytes: Buffer.from("q=hunter2&k=cookie99") }],
    }),
  );
  demos.capture(asked("https://counter.example/hit"));
  demos.capture(asked("https://deeds.howe.example/a.png", { resourceType: "image" }));
  expect(tab.demo!.requests).toHaveLength(1);

  for (const value of ["cookie99", "short"]) keepCookie(tab.known, value);
  wc.executeJavaScriptInIsolatedWorld.mockResolvedValue([
    { label: "Owner", value: "Howe" },
    { label: "Id", value: "cookie99" },
  ]);
  request.mockResolvedValueOnce({ error: "asleep" });
  expect(await demos.deed("d-1")).toMatchObject({
    error: "asleep",
    say: expect.stringContaining("Press This Is The Deed again"),
  });
  expect(tab.demo).not.toBeNull();

  const shown = tab.demo;
  const sending = demos.deed("d-1");
  tab.demo = null; // the owner pressed Stop
  expect([await sending, request.mock.calls.length]).toEqual([expect.objectContaining({ error: "gone" }), 1]);
  tab.demo = shown;

  const taken = { demonstration: { id: "x1", hosts_needed: ["a.example", 7] }, registry: { id: "r-1", name: "Howe" } };
  request.mockResolvedValue({ status: 201, text: JSON.stringify(taken) });
  const presses = await Promise.all([demos.deed("d-1"), demos.deed("d-1")]); // a double click
  expect(presses[0]).toMatchObject({ ok: true, demonstration: { id: "x1", hosts_needed: ["a.example", ""] } });
  const [{ path, json }] = request.mock.lastCall as unknown as [{ path: string; json: string }];
  expect(path).toBe("api/registry/demonstration");
  expect(json).not.toMatch(/hunter2|cookie99|abc/);
  expect(JSON.parse(json)).toMatchObject({
    kind: "assessor",
    requests: [
      {
        method: "POST",
        form: [
          { name: "q", secret: "password" },
          { name: "k", secret: "password" },
        ],
      },
    ],
    result: {
      pairs: [
        { label: "Owner", value: "Howe" },
        { label: "Id", secret: "hidden" },
      ],
    },
  });
  expect([tab.demo, tab.steps, tab.recording]).toEqual([null, [], false]);
});
