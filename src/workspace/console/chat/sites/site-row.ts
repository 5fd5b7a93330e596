import { h } from "../../../../base";
import { SITE_WORDS, type Site } from "./sites";

/** What the owner said of a site. `by`: found by the agent, given in the chat, or typed here. */
export interface SiteAnswer {
  url: string;
  directions: string;
  by: "found" | "given" | "typed";
}

export interface SiteRow {
  site: Site;
  el: HTMLElement;
  answer(): SiteAnswer;
  /** It has been saved. */
  close(): void;
}

const SAVED = "Saved. Merro uses it now, and for every job here after this one.";
const CHECK = "Check it's where you look the records up.";

/** One site in the dialog: its address, and how to get to the records there. */
export function createSiteRow(site: Site, onShow: (address: string) => unknown): SiteRow {
  const kind = SITE_WORDS.get(site.kind)!;
  const heading = h("h3", { text: site.name ? `${kind}: ${site.name}` : kind });
  const address = h("input", {
    type: "url",
    class: "field",
    placeholder: "https://…",
    "aria-label": `${kind} web address`,
  });
  address.value = site.url;
  const directions = h("textarea", {
    class: "field",
    rows: 2,
    maxlength: 2000,
    placeholder: "For example: Search, then Book and Page, then View Image",
  });
  let typed = false;
  address.addEventListener("input", () => {
    typed = true;
  });

  const hint = h("span", { class: "hint", text: hintOf(site) });
  const wrong = h("button", { type: "button", class: "btn small", text: "Not This One" });
  wrong.addEventListener("click", () => {
    typed = true;
    address.value = "";
    hint.textContent = "Type the right address, or press Show Merro.";
    wrong.remove();
    address.focus();
  });
  const show = h("button", {
    type: "button",
    class: "btn",
    text: "Show Merro",
    title: "Open it in the Browser window, go to where the records are, and press This Is The Place",
    onclick: () => void onShow(address.value.trim()),
  });

  const el = h(
    "section",
    { class: "site-row" },
    heading,
    h("label", { class: "site-field" }, "Web address", address),
    site.url && h("div", { class: "site-hint" }, hint, wrong),
    h("label", { class: "site-field" }, "How to get to the records (optional)", directions),
    show,
  );
  const close = () => el.replaceChildren(heading, h("p", { class: "hint", text: SAVED }));

  return {
    site,
    el,
    close,
    answer() {
      const found = site.found === "user" ? "given" : "found";
      const url = address.value.trim();
      const isTheirs = !typed && url === site.url && site.found !== "list";
      return { url, directions: directions.value.trim(), by: isTheirs ? found : "typed" };
    },
  };
}

function hintOf({ found, why }: Site): string {
  if (found === "user") return "The address you gave Merro.";
  if (found === "list") return `Suggested from Corvane's own list. ${CHECK}`;
  return `Merro found this on the web${why && `: ${why}`}. ${CHECK}`;
}
