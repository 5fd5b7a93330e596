/** Reading what a visited page keeps closed: it goes on for as long as a tab records, beside the owner's own work. */
import { chromium } from "playwright-core";
import { findChromium } from "../scripts/chromium.mjs";
import { pierce } from "../src/desktop/web/pierce";
import { tellWithin, typicalTime } from "./shared/figures";

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
const session = await page.context().newCDPSession(page);
const row = "<tr><td>Howe</td><td>Lane</td><td>1901</td><td><a href='/d'>View</a></td></tr>";
await page.setContent(`<table>${row.repeat(8300)}</table><fee-box></fee-box><script>
  document.querySelector("fee-box").attachShadow({ mode: "closed" }).innerHTML = "A fee of $3.00";
</script>`);

let bytes = 0;
const send = async (method: string, params?: object): Promise<unknown> => {
  const answer = await session.send(method as never, params as never);
  bytes += JSON.stringify(answer ?? null).length;
  return answer;
};
const read = await typicalTime(async () => {
  bytes = 0;
  if ((await pierce(send)).closed !== 1) throw new Error("The closed part wasn't found.");
});
tellWithin(`A page of 50,000 elements read for closed parts (${(bytes / 1e6).toFixed(1)} MB)`, read, 3000);
await browser.close();
