import { once } from "node:events";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { type Browser, chromium } from "playwright-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { findChromium } from "../../../scripts/chromium.mjs";
import { pageScript } from "../../../scripts/page-scripts.mjs";
import { ownBrowser } from "./browser.fixture";
import { SECRET, SITES, type Site, SOUGHT } from "./made-up-sites.fixture";
import { realPage } from "./real-tab.fixture";

// Sites that sign their owner in as registries do, in a real Chromium. Then the records are searched, and all that leaves
// the device is looked through for what was typed or shown while signing in.
const scripts = vi.hoisted(() => new Map<string, string>());
vi.mock("./page-scripts", () => ({ pageScript: (name: string) => scripts.get(name) }));

let server: Server;
let browser: Browser;
let port = 0;
const names = Object.keys(SITES);

const SEARCH = `<title>Search</title><form action="/results">
  ${Object.keys(SOUGHT)
    .map((label) => `<label>${label} <input name="${label.toLowerCase()}"></label>`)
    .join("")}<button>Search</button></form>`;

beforeAll(async () => {
  scripts.set("recorder", await pageScript("recorder.ts", "recorder"));
  scripts.set("pairs", await pageScript("pairs.ts", "pairs"));
  scripts.set("fees", await pageScript("fee-boxes.ts", "feeBoxes"));
  server = createServer(({ url, headers }, answer) => {
    const [host = ""] = headers.host!.split(".");
    const site = SITES[names[Number(host.replace(/\D/g, ""))]!]!;
    const path = new URL(url!, "http://a").pathname;
    const own = path === "/" ? site.html : (site.pages?.[path] ?? "");
    const html = host.startsWith("sso") ? site.pages!["sso/"] : path === "/search" ? own + SEARCH : own;
    const goesOn = !html && !/^\/(?:api|results|favicon)/.test(path);
    answer.writeHead(goesOn ? 303 : 200, {
      "Content-Type": "text/html; charset=utf-8",
      ...(goesOn && { Location: "/search" }),
      ...(site.cookie && { "Set-Cookie": `s=${site.cookie}` }),
    });
    const n = names.indexOf(names.find((name) => SITES[name] === site)!);
    answer.end(
      `<!doctype html>${html || "Found"}`
        .replaceAll("SITE", `s${n}.example.com:${port}`)
        .replaceAll("SSO", `sso${n}.other.example:${port}`),
    );
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  port = (server.address() as AddressInfo).port;
  // One process for all frames, so that one session of the debugging protocol hears them all.
  const args = ["--host-resolver-rules=MAP * 127.0.0.1", "--disable-site-isolation-trials"];
  browser = await chromium.launch({ executablePath: findChromium(), args });
}, 60_000);

afterAll(async () => {
  await browser?.close();
  server?.close();
});

/** The owner's browser with one tab that only records, and one that shows Merro the search. */
async function shownIn(site: Site, address: string) {
  const own = [ownBrowser(), ownBrowser()];
  const opened = async () => {
    const tabs = await Promise.all(own.map(({ open }) => open(address, { record: site.where !== "unrecorded" })));
    const shows = tabs.map(({ page }, at) => {
      page.id = at + 1;
      return {
        page,
        rule: (asked: object, answer: (given: { cancel: boolean }) => void) => own[at]!.network.rule(asked, answer),
      };
    });
    if (site.cookie) for (const { network } of own) network.cookies.emit("changed", {}, { value: site.cookie });
    const page = await realPage(browser, shows);
    await page.goto(address);
    return { page, ids: tabs.map(({ id }) => id) };
  };
  return { own, opened };
}

const DEMO = { kind: "assessor", goal: { shape: "name", name: SOUGHT.Name } };

async function leavesOf(name: string) {
  const site = SITES[name]!;
  const address = `http://s${names.indexOf(name)}.example.com:${port}/`;
  const { own, opened } = await shownIn(site, address);
  let { page, ids } = await opened();
  const demo = () => own[1]!.browser.demo(ids[1]!, DEMO as never);
  if (!site.where) await demo();

  if (site.signIn) await site.signIn(page);
  else {
    for (const [label, value] of Object.entries(site.fill ?? {})) await page.getByLabel(label).fill(value);
    await page.getByRole("button", { name: "Sign In" }).click();
  }
  if (site.where === "unrecorded") {
    await page.waitForURL(/\/in/);
    own[0]!.browser.setRecording(ids[0]!, true);
    await demo();
  }
  await site.next?.(page);
  await page.waitForURL(/\/search/);
  if (site.where === "other tab") {
    ({ page, ids } = await opened());
    await page.goto(`${address}search`);
    await demo();
  }

  for (const [label, value] of Object.entries(SOUGHT)) await page.getByLabel(label, { exact: true }).fill(value);
  await page.getByRole("button", { name: "Search" }).click();
  await page.waitForURL(/\/results/);
  await page.waitForLoadState();
  await page.evaluate(() => new Promise((done) => setTimeout(done, 50)));
  for (const { state } of own) state.answers = Array(5).fill({ status: 201, text: "{}" });
  const taught = await own[0]!.browser.teach(ids[0]!, "");
  const shown = await own[1]!.browser.deed(ids[1]!);
  await page.close();
  expect([taught, shown]).toEqual([expect.not.objectContaining({ error: "" }), expect.objectContaining({ ok: true })]);
  const trails = own.flatMap(({ told }) => told.at(-1)!.trail);
  return { lessons: own[0]!.sent, demonstrations: own[1]!.sent, trails };
}

const letters = (text: string) => text.toLowerCase().replace(/[^a-z\d]/g, "");

/** The planted secrets that can be read in what leaves: whole, in any writing, or a sign at a time. */
function foundIn(leaves: unknown): string[] {
  const texts: string[] = [];
  const byName = new Map<string, string>();
  JSON.stringify(leaves, (name, value) => {
    if (typeof value !== "string") return value;
    byName.set(name, (byName.get(name) ?? "") + value);
    texts.push(value);
    for (const [code] of value.matchAll(/[\w+/-]{8,}/g)) texts.push(Buffer.from(code, "base64").toString());
    return value;
  });
  for (const name of ["value", "name", "text"]) texts.push(byName.get(name) ?? "");
  const read = texts.map(letters);
  return Object.values(SECRET).filter((secret) => read.some((text) => text.includes(letters(secret))));
}

test.concurrent.each(names)(
  "%s: no secret leaves, and what is searched for does",
  async (name) => {
    const logs = (["log", "warn", "error", "info", "debug"] as const).map((kind) => vi.spyOn(console, kind));
    const leaves = await leavesOf(name);
    const logged = logs.flatMap(({ mock }) => mock.calls);
    expect(foundIn({ ...leaves, logged })).toEqual([]);
    for (const some of [leaves.lessons, leaves.demonstrations]) {
      const said = JSON.stringify(some);
      for (const value of Object.values(SOUGHT)) expect(said).toContain(`"value":"${value}"`);
    }
  },
  60_000,
);
