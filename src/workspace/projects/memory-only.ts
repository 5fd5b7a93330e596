import { h } from "../../base";
import { Dialogs } from "../../frame";
import type { Ground } from "../ground";
import { $ } from "../page/basics";

/** This browser keeps no files: says so for the life of the page, and asks before it is closed. */
export function warnMemoryOnly(storage: Pick<Ground["storage"], "memoryWrites">, download: () => unknown): void {
  const explain = () =>
    Dialogs.open({
      title: "Your work isn't being kept",
      body: h(
        "div",
        { class: "ask" },
        h("p", {
          text: "This browser isn't keeping files: it's a private window, or it blocks this site's data. Corvane works, but your projects live only in this window and are lost when it closes.",
        }),
        h("p", {
          class: "hint",
          text: "Download the project (File › Download) before you close Corvane, and open it again from the .corvane file next time. Or open Corvane in a normal window.",
        }),
      ),
      actions: [{ label: "Close" }, { label: "Download project", primary: true, run: download }],
    });
  $(".appbar").append(
    h("button", {
      type: "button",
      class: "bar-chip warn",
      text: "Not kept in this browser · download your work",
      title:
        "This browser isn't keeping files (a private window, or site data blocked). Download the project before you close Corvane.",
      onclick: explain,
    }),
  );
  addEventListener("beforeunload", (event) => {
    if (storage.memoryWrites > 0) event.preventDefault();
  });
}
