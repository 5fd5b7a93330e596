/** A click on a registry's page waits until it is known whether it may cost money. */
import { costs } from "../src/desktop/web/page/costs";
import { tellWithin, typicalTime } from "./shared/figures";

const row = "<tr><td>Howe</td><td>Lane</td><td>1901</td><td><a href='/d'>View</a></td></tr>";
document.body.innerHTML = `<p>Copies $1.00 per page</p><table>${row.repeat(8300)}</table><button>Deed</button>`;
const button = document.querySelector("button")!;
const click = await typicalTime(() => {
  if (costs(button).price !== "page") throw new Error("The price wasn't found.");
});
tellWithin("A click on a page of 50,000 elements", click, 300);
document.title = "done";
