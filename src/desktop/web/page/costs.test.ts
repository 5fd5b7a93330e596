import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { pageScript } from "../../../../scripts/page-scripts.mjs";
import { pierce, type Send } from "../pierce";
import { visitedPage } from "../visited-page.fixture";

let browser: Browser;
let page: Page;
let send: Send;
let script = "";

beforeAll(async () => {
  script = await pageScript("costs.ts", "costs");
  ({ browser, page, send } = await visitedPage());
});

afterAll(() => browser?.close());

/** What the test says of a click on the element with the id "x", in a page that has nothing but the script. */
async function judged(html: string): Promise<{ href: string; price: string }> {
  await page.setContent(html);
  return page.evaluate(`(() => { ${script} return costs(document.querySelector("#x")); })()`);
}

const PRICED = "<p>Copies $1.00 per page</p>";
const dialog = (inner: string) => `<div role="dialog">${inner}<button id="x">OK</button></div>`;
const shadow = (inner: string) => `<template shadowrootmode="open">${inner} <slot></slot></template>`;
const row = (name: string) => `<tr><td>${name}, a deed of land in Dover</td><td><a href="/d">View</a></td></tr>`;
const results = `<table style="width:300px">${row("Howe")}${row("Lane")}</table>`;
const picture = '<canvas width="300" height="200"></canvas>';

test.each([
  ["own", "a price on it", '<button id="x">Pay $4.00</button>'],
  ["own", "a record's own price is a price too", '<a id="x" href="#">Sale price $90,000</a>'],
  ["near", "a fee in its dialog", dialog("A fee of $3.00 will be charged")],
  ["near", "a fee in its dialog's own shadow root", dialog(`${shadow("A fee of $3.00")}Really?`)],
  ["near", "a picture without words in its dialog", dialog(`<img width="90" height="90">`)],
  ["near", "a drawing in its dialog", dialog(picture)],
  ["near", "a part that nobody has read", dialog('<fee-box style="display:block;width:90px;height:90px"></fee-box>')],
  ["", "a dialog that says nothing of money", dialog("Really?")],
  ["near", "a price in a dialog elsewhere", `<button id="x">Go on</button><dialog open>Total $5.00</dialog>`],
  [
    "near",
    "a floating box",
    `<div style="position:fixed;left:99px;top:99px;width:400px;height:300px">Fee $3 <i id="x">OK</i></div>`,
  ],
  [
    "",
    "the same words with no box, where no rate is said",
    `<p>Total $5.00</p>${"<p>a</p>".repeat(9)}<form><i id="x">OK</i></form>`,
  ],
  ["page", "a document's link on a page with prices", `${PRICED}<form><a id="x" href="#">Deed</a></form>`],
  ["", "Next under the results", `${PRICED}${results}<form><button id="x">Next</button></form>`],
  [
    "turn",
    "Next beside the results",
    `${PRICED}<div style="display:flex">${results}<form><button id="x">Next</button></form></div>`,
  ],
  ["turn", "Next where a document shows", `${PRICED}${results}${picture}<form><button id="x">Next</button></form>`],
  ["turn", "Next in a toolbar", `${PRICED}${results}<form role="toolbar"><button id="x">Next</button></form>`],
  ["page", "Next Document", `${PRICED}${results}<form><button id="x">Next Document</button></form>`],
  ["", "New Search", `${PRICED}<form><button id="x">New Search</button></form>`],
  [
    "page",
    "New Search where searches cost",
    `${PRICED}<p>$2.00 per search</p><form><button id="x">New Search</button></form>`,
  ],
  ["", "a column's heading", `${PRICED}<form><table><thead><tr><th id="x">Book</th></tr></thead></table></form>`],
  ["page", "a row's heading", `${PRICED}<form><table><tr><th id="x">12/34</th><td>Howe</td></tr></table></form>`],
  ["", "Back to Results", `${PRICED}<form><a id="x" href="#">« Back to Results</a></form>`],
  ["page", "Page 2 in capitals", `${PRICED}<form><p>1 <a id="x" href="#" aria-label="Page 2">2</a> 3</p></form>`],
])("%s: %s", async (mark, _, html) => {
  expect((await judged(html)).price).toBe(mark);
});

test("a pop-up in the page around a frame is the box of a click inside it", async () => {
  await page.setContent(
    `<div class="modal-content">Fee $3 <iframe srcdoc="<button id='x'>OK</button>"></iframe></div>`,
  );
  const click = `(() => { ${script} return costs(frames[0].document.querySelector("#x")).price; })()`;
  await page.frameLocator("iframe").getByRole("button").waitFor();
  expect(await page.evaluate(click)).toBe("near");
});

test("a form's field called action hides no address, and only web addresses are told", async () => {
  const form = '<form action="https://x.example/buy"><input name="action"><b id="x">a</b></form>';
  expect((await judged(form)).href).toBe("https://x.example/buy");
  expect((await judged('<a id="x" href="javascript:0">b</a>')).href).toBe("");
});

test.each([
  ["closed part of a dialog", '<div role="dialog"><pay-box id="pay"></pay-box><button id="x">OK</button></div>'],
  ["closed dialog", '<pay-box id="pay" role="dialog"><button id="x">OK</button></pay-box>'],
])("a price in a %s is found, however deep it stands", async (_, box) => {
  const parts = `${box}<script>{
    const inner = document.querySelector("#pay").attachShadow({ mode: "closed" });
    inner.innerHTML = "<fee-line></fee-line>";
    inner.firstChild.attachShadow({ mode: "closed" }).innerHTML = "A fee of $3.00";
  }</script>`;
  await page.setContent(parts);
  await send("DOM.enable");
  expect(await pierce(send)).toEqual({ closed: 2, ok: true });
  const host = page.locator("#pay");
  expect(await host.getAttribute("data-corvane-closed")).toContain("A fee of $3.00");
  expect(await host.getAttribute("data-corvane-unread")).toBeNull();
  expect(await page.evaluate(`(() => { ${script} return costs(document.querySelector("#x")).price; })()`)).toBe("near");
});

test("a click on a page of 50,000 elements is judged", async () => {
  await page.setContent(
    `${PRICED}<table>${row("Howe").repeat(10_000)}</table><form><button id="x">Deed</button></form>`,
  );
  expect(await page.evaluate(`(() => { ${script} return costs(document.querySelector("#x")).price; })()`)).toBe("page");
});
