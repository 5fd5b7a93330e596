import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";

/** Corvane's looks: each theme, light and dark. */
export const LOOKS = [
  ["Navy", "light", ""],
  ["Navy", "dark", ""],
  ["Classic", "light", "fieldbook"],
  ["Classic", "dark", "fieldbook"],
] as const;

export async function wear(page: Page, look: string, mode: string): Promise<void> {
  await page.evaluate(
    ([look, mode]) => {
      const looks = Reflect.get(window, "CorvaneLook");
      looks.setLook(look);
      looks.setMode(mode);
    },
    [look, mode],
  );
}

/** What keeps somebody from using the page as it stands: each rule, and the first element that breaks it. */
export async function barriers(page: Page, within = "html"): Promise<unknown[]> {
  if (!(await page.evaluate(() => "axe" in window))) {
    await page.evaluate(await readFile("node_modules/axe-core/axe.min.js", "utf8"));
  }
  await page.emulateMedia({ reducedMotion: "reduce" }); // words that still fade in can't be judged
  return page.evaluate(async (within) => {
    const found = await Reflect.get(window, "axe").run(within);
    return found.violations.map(({ id, nodes }: { id: string; nodes: { html: string }[] }) => [id, nodes[0]?.html]);
  }, within);
}
