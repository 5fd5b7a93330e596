import { h } from "../../base";

/** Where Corvane comes from, as its links and sentences name it. */
export const MAKER = {
  site: "https://corvane.example/",
  siteName: "corvane.example",
  support: "support@corvane.example",
};

/** In the view-only edition: whoever was sent a project learns what shows it. */
export const madeLink = (cls: string): HTMLAnchorElement =>
  h("a", {
    class: cls,
    href: MAKER.site,
    target: "_blank",
    rel: "noopener",
    text: "Made with Corvane",
    title: `Corvane is deed and boundary research software. Opens ${MAKER.siteName} in your browser.`,
  });
