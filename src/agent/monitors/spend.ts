/*
 * Fills a side window with a spend view and renews it for as long as keepAsking calls back. attach
 * builds the header and body, and both keepAsking and the handle's refresh lead to ask, which
 * loads the drawing code, requests the figures, redraws the body and updates the badge and time.
 */
import { h } from "../../base";
import { given } from "./given";
import { hint, layOut, settle } from "./layout";
import { isShowing, keepAsking } from "./polling";
import { clock } from "./times";
import type { MonitorWindow, SideWindowDeps, SideWindowHandle } from "./types";

const FAST_MS = 3000;
const SLOW_MS = 5000;

function attach({ el, api, isOpen, project }: SideWindowDeps): SideWindowHandle {
  const badge = h("span", { class: "monitor-badge", text: "Idle" });
  const time = h("span", { class: "monitor-time" });
  const body = layOut(el, { name: "spend", title: "Merro's Spend", picture: "costs" }, badge, time);
  body.append(hint("Reading Merro's spend…"));
  let current: { now?: unknown[]; generated_at?: number } | null = null;
  let works = false;

  async function ask(): Promise<void> {
    try {
      // The board's code and the figures are fetched side by side; if either fails, the catch
      // below handles both.
      const [{ spend }, answer] = await Promise.all([import("./spend-board"), api(`trainer/spend${query()}`)]);
      settle(body, spend(given(answer)));
      // Set after the drawing has succeeded, so a failure before this point leaves the former
      // answer as current.
      current = answer;
      works = !!answer.now?.length;
      badge.textContent = works ? "Live" : "Idle";
      badge.classList.toggle("live", works);
      time.textContent = `Updated ${clock(answer.generated_at ?? Date.now() / 1000)}`;
    } catch {
      // What is there stays: it is asked again soon.
      if (!current) settle(body, [hint("Merro's spend couldn't be read just now. Corvane will try again.")]);
    }
  }

  function query(): string {
    // Files with a null or empty path are left out: map "a b" with chain null gives "?map=a%20b",
    // and no files give an empty string.
    const files = Object.entries(project?.() ?? {}).filter(([, path]) => path);
    return files.map(([name, path], n) => `${n ? "&" : "?"}${name}=${encodeURIComponent(path!)}`).join("");
  }

  const pace = () => (works || !isShowing({ el, isOpen }) ? FAST_MS : SLOW_MS);
  const look = keepAsking({ el, isOpen, ask, pace });
  return {
    refresh: () => void look(),
    get current() {
      return current;
    },
  };
}

export const MerroSpend: MonitorWindow<SideWindowDeps, SideWindowHandle> = { attach };
