/** A click on a registry's page waits until it is known whether it may cost money, and a key until its box is explained. */
import { costs } from "../src/desktop/web/page/costs";
import { createPlaces } from "../src/desktop/web/page/places";
import { createSecretFields } from "../src/desktop/web/page/secret-fields";
import { tellWithin, typicalTime } from "./shared/figures";

const row = "<tr><td>Howe</td><td>Lane</td><td>1901</td><td><a href='/d'>View</a></td></tr>";
document.body.innerHTML = `<p>Copies $1.00 per page</p><table>${row.repeat(8300)}</table><button>Deed</button>`;
const button = document.querySelector("button")!;
const click = await typicalTime(() => {
  if (costs(button).price !== "page") throw new Error("The price wasn't found.");
});
tellWithin("A click on a page of 50,000 elements", click, 300);

document.body.insertAdjacentHTML("beforeend", "<form><label>Book <input></label><button>Search</button></form>");
const box = document.querySelector("input")!;
const places = createPlaces(createSecretFields(), () => "");
const explain = () => {
  if (places.isPrivate(box, "acts") || !places.explains(box)) throw new Error("The box wasn't explained.");
};
const looked = await typicalTime(() => {
  places.lookAgain();
  explain();
});
tellWithin("Reading that page's boxes", looked, 300);
tellWithin("A key in one of them", await typicalTime(explain), 1);
document.title = "done";
