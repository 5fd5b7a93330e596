import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright-core";
import { startChromium } from "../../../scripts/chromium.mjs";
import { ownBrowser } from "./browser.fixture";
import { SITES, type Site, SOUGHT } from "./made-up-sites.fixture";
import { realPage } from "./real-tab.fixture";

const NAMES = Object.keys(SITES);
const DEMO = { kind: "assessor", goal: { shape: "name", name: SOUGHT.Name } };
const SHOWN = { waitUntil: "domcontentloaded" } as const;
const TAKEN = { status: 201, text: "{}" };

const searchOf = ({ beside = "" }: Site) => {
  const fields = Object.keys(SOUGHT).map((name) => `<label>${name} <input name="${name}"></label>`);
  return `<title>Search</title><form action="/results">${beside}${fields.join("")}<button>Search</button></form>`;
};

/** Serves the made-up sites to a real Chromium. Each has a host of its own, and one more for a frame of another site. */
export async function sitesVisited() {
  const server = createServer(({ url = "", headers }, answer) => {
    if (url === "/last.png") return; // every site is slow
    const [, kind, number] = /^(\D+)(\d+)/.exec(headers.host ?? "") ?? [];
    const site = SITES[NAMES[Number(number)]!]!;
    const path = kind === "sso" ? "sso/" : new URL(url, "http://a").pathname;
    const own = path === "/" ? site.html : (site.pages?.[path] ?? "");
    const html = path === "/search" ? own + searchOf(site) : own;
    const goesOn = !html && !/^\/(?:api|results|favicon)/.test(path);
    answer.writeHead(goesOn ? 303 : 200, {
      "Content-Type": "text/html; charset=utf-8",
      ...(goesOn && { Location: "/search" }),
    });
    const hosts = html.replaceAll("SITE", `${headers.host}`.replace(/sso(\d+).other.example/, "s$1.example.com"));
    const picture = html && '<img src="/last.png">';
    answer.end(`<!doctype html>${hosts.replaceAll("SSO", `sso${number}.other.example:${port}`)}${picture}`);
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  // One process for all frames, so that one session of the debugging protocol hears them all.
  const args = ["--host-resolver-rules=MAP * 127.0.0.1", "--disable-site-isolation-trials"];
  const browser = await startChromium(args);
  const context = await browser.newContext();

  /** Signs in on a site and searches it. Gives all that leaves the device of it. */
  async function leavesOf(name: string) {
    const site = SITES[name]!;
    const address = `http://s${NAMES.indexOf(name)}.example.com:${port}/`;
    // One owner's browser only records, the other shows Merro the search.
    const own = [ownBrowser(), ownBrowser()] as const;
    if (site.cookie) for (const { browser } of own) browser.session();
    for (const { network } of own) network.cookies.emit("changed", {}, { value: site.cookie ?? "" });

    async function open(at: string): Promise<Page> {
      const page = await realPage(context, own, at, site.where !== "unrecorded");
      await page.goto(at, SHOWN);
      return page;
    }
    const tabs = () => own.map(({ browser }) => [...browser.tabs.keys()].at(-1)!) as [string, string];
    const show = () => own[1].browser.demo(tabs()[1], DEMO as never);

    let page = await open(address);
    if (!site.where) await show();
    await signIn(page, site);
    if (site.where === "unrecorded") {
      await page.waitForURL(/\/in/, SHOWN);
      own[0].browser.setRecording(tabs()[0], true);
      await show();
    }
    await site.next?.(page);
    await page.waitForURL(/\/search/, SHOWN);
    if (site.where === "other tab") {
      page = await open(`${address}search`);
      await show();
    }

    await page.getByLabel("Book").focus();
    for (const value of Object.values(SOUGHT)) {
      await page.keyboard.insertText(value);
      await page.keyboard.press("Tab");
    }
    await page.getByRole("button", { name: "Search" }).click();
    await page.waitForURL(/\/results/, SHOWN);
    for (const { state } of own) state.answers = Array(5).fill(TAKEN);
    const answers = [await own[0].browser.teach(tabs()[0], ""), await own[1].browser.deed(tabs()[1])];
    await page.close();
    const [lessons, demonstrations] = own.map(({ sent }) => sent);
    return { answers, lessons, demonstrations, trails: own.map(({ told }) => told.at(-1)!.trail) };
  }

  async function end() {
    await browser.close();
    server.close();
    server.closeAllConnections();
  }
  return { leavesOf, end };
}

async function signIn(page: Page, site: Site): Promise<void> {
  if (site.signIn) return void (await site.signIn(page));
  for (const [label, value] of Object.entries(site.fill ?? {})) await page.getByLabel(label).fill(value);
  await page.getByRole("button", { name: "Sign In" }).click();
}
