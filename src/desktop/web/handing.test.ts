import type { Cookie } from "electron";
import { expect, test } from "vitest";
import { DeviceBrowser } from ".";
import { ownBrowser } from "./browser.fixture";
import type { RecordedStep } from "./types";

const { fromHand, siteCookie, siteOf, toHand } = DeviceBrowser;

test.each([
  ["www.deeds.example.com.", "example.com"],
  ["deeds.example.co.uk", "example.co.uk"],
  ["www.co.strafford.nh.us", "co.strafford.nh.us"],
  ["deeds.nh.us", "nh.us"],
  ["localhost", "localhost"],
])("%s is of the site %s", (host, site) => {
  expect(siteOf(host)).toBe(site);
});

test.each([
  [".Example.com", "deeds.example.com", false, true],
  ["example.com", "deeds.example.com", true, false],
  ["deeds.example.com", "deeds.example.com", true, true],
  ["com", "deeds.example.com", false, false],
  ["co.uk", "deeds.example.co.uk", false, false],
  ["ample.com", "deeds.example.com", false, false],
  ["strafford.nh.us", "www.co.strafford.nh.us", false, false],
  ["127.0.0.1", "127.0.0.1", true, false],
])("a cookie for %s is %s's own (host only: %s): %s", (domain, host, hostOnly, own) => {
  expect(siteCookie(domain, host, hostOnly)).toBe(own);
});

const kept = (more: Partial<Cookie>): Cookie => ({
  name: "sid",
  value: "1",
  domain: ".example.com",
  path: "/",
  sameSite: "no_restriction",
  hostOnly: false,
  secure: true,
  httpOnly: true,
  session: false,
  expirationDate: 99.6,
  ...more,
});
const handed = {
  name: "sid",
  value: "1",
  domain: "example.com",
  host_only: false,
  path: "/",
  secure: true,
  http_only: true,
  same_site: "none",
  expires: 100,
};

test("a cookie goes out and comes in as it was", () => {
  expect(toHand(kept({}))).toEqual(handed);
  expect(toHand(kept({ session: true, path: `/${"a".repeat(1024)}` }))).toMatchObject({ expires: null, path: "/" });
  const page = new URL("http://deeds.example.com/a");
  expect(fromHand(handed, page)).toEqual({
    url: "https://example.com/",
    domain: ".example.com",
    sameSite: "no_restriction",
    expirationDate: 100,
    name: "sid",
    value: "1",
    path: "/",
    secure: true,
    httpOnly: true,
  });
  const own = { ...handed, domain: "deeds.example.com", host_only: true, secure: false, same_site: "" };
  expect(fromHand({ ...own, path: `/${"a".repeat(1024)}` }, page)).toEqual({
    url: `http://deeds.example.com/${"a".repeat(1023)}`,
    path: `/${"a".repeat(1023)}`,
    expirationDate: 100,
    name: "sid",
    value: "1",
    secure: false,
    httpOnly: true,
  });
  expect(fromHand({ ...handed, host_only: true }, page)).toBe(null);
});

test.each([{ name: "s id" }, { value: "a;b" }, { value: "a\nb" }, { value: "a".repeat(4097) }])(
  "a cookie that no browser would take is never handed or set",
  (fault) => {
    expect(toHand(kept(fault))).toBe(null);
    expect(fromHand({ ...handed, ...fault }, new URL("https://example.com"))).toBe(null);
  },
);

const visit = (host: string): RecordedStep => ({ kind: "visit", url: `https://${host}.example/`, title: host });
const click: RecordedStep = { kind: "click", el: { name: "Search" } };
const taken = { status: 201, text: "{}" };

test("a lesson is sent for each run of steps on one site", async () => {
  const { browser, open, state, sent } = ownBrowser();
  const { id, tab } = await open();
  tab.steps = [click, visit("a"), visit("a"), click, visit("b"), visit("a"), click];
  state.answers = [taken, { status: 422, text: '{"error":"Not now."}' }];
  const first = {
    url: "https://a.example/",
    title: "a",
    steps: [visit("a"), visit("a"), click],
    registry: "r-abcd1234",
  };
  expect(await browser.teach(id, "r-abcd1234")).toEqual({
    error: "refused",
    say: "Not now.",
    sent: 3,
    sites: ["a.example"],
  });
  expect([sent[0], tab.steps.length]).toEqual([{ path: "api/registry/lesson", body: first }, 7]);

  state.answers = [taken, taken];
  expect(await browser.teach(id, "r-ABCD1234")).toEqual({ sent: 5, sites: ["a.example", "a.example"] });
  expect([sent[3]!.body.registry, tab.steps]).toEqual([undefined, []]);

  tab.steps = ["a", "b", "c", "d", "e", "f", "g"].flatMap((host) => [visit(host), click]);
  expect(await browser.teach(id, "")).toMatchObject({ error: "asleep", say: "Merro is asleep." }); // never woken
  state.answers = Array(5).fill(taken);
  expect(await browser.teach(id, "")).toMatchObject({
    sites: ["c", "d", "e", "f", "g"].map((host) => `${host}.example`),
  });
});

test("a site goes to the agent only after the owner agreed, as it was when he was asked", async () => {
  const { browser, open, state, sent, boxes, network } = ownBrowser();
  const { id, page } = await open("https://deeds.example.com/a?b=1");
  network.jar = [
    kept({ domain: ".other.com" }),
    kept({ domain: "example.com", hostOnly: true }),
    ...Array(200).fill(kept({})),
  ];
  state.presses = 1;
  expect(await browser.handOver(id, "b-1234")).toEqual({ cancelled: true });
  expect([sent, boxes[0]?.message, boxes[0]?.cancelId]).toEqual([[], "Hand deeds.example.com to Merro?", 1]);

  state.presses = 0;
  state.answers = [{ status: 200, text: '{"id":"b-1234"}' }];
  const answer = browser.handOver(id, "b-1234");
  await page.loadURL("https://elsewhere.example.com/");
  expect(await answer).toEqual({ ok: true, view: { id: "b-1234" }, sent: 150 });
  expect(sent[0]!.body).toMatchObject({ id: "b-1234", url: "https://deeds.example.com/a?b=1" });
  expect(sent[0]!.body.cookies).toEqual(Array(150).fill(handed));

  state.answers = [{ status: 409, text: "" }];
  expect(await browser.handOver(id, "b-1234")).toEqual({ error: "merro", say: "Merro's browser didn't take it." });
  expect(await browser.handOver(id, "b-12")).toMatchObject({ error: "refused" });
  expect(await browser.handOver("d-9", "b-1234")).toMatchObject({ error: "gone" });
});

test("the agent's page opens here with that site's own cookies", async () => {
  const { browser, state, network, told } = ownBrowser();
  const answer = (url: string) => ({
    status: 200,
    text: JSON.stringify({ url, cookies: [handed, { ...handed, domain: "other.com" }, null] }),
  });
  state.answers = [answer("https://10.0.0.1/")];
  expect(await browser.takeOver("b-1234", {})).toMatchObject({ say: "Merro's browser isn't on a website's page yet." });
  expect(network.set).toEqual([]);

  state.answers = [answer("https://deeds.example.com/a")];
  expect(await browser.takeOver("b-1234", { record: false })).toEqual({ id: "d-1", cookies: 1 });
  expect(told.at(-1)).toMatchObject({ url: "https://deeds.example.com/a", link: "b-1234", recording: false });

  state.answers = [{ status: 404, text: "" }];
  expect(await browser.takeOver("b-1234", {})).toMatchObject({ error: "gone" });
  state.isReady = false;
  expect(await browser.takeOver("b-1234", {})).toMatchObject({ error: "signed-out" });
});

test("leaving the agent while its cookies are being set leaves none of them", async () => {
  const { browser, state, network } = ownBrowser();
  const cookies = ["a", "b", "c"].map((name) => ({ ...handed, name }));
  state.answers = [{ status: 200, text: JSON.stringify({ url: "https://deeds.example.com/a", cookies }) }];
  const { set } = network.cookies;
  network.cookies.set = async (cookie) => {
    state.isReady = false;
    return set(cookie);
  };
  expect(await browser.takeOver("b-1234", {})).toMatchObject({ error: "signed-out", cookies: 0 });
  expect(network.set).toEqual([]);
});
