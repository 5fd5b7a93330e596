import { setReadOnly } from "./gate";
import { viaShell } from "./host";

const WORDS = {
  old: "This copy of Corvane is older than its server. Reload to update.",
  updated: "Corvane was updated. Reload to use the new version.",
  reload: "Reload",
  merro: "Reload Corvane to work with Merro",
};

export const UPDATE_LINE = "Update Corvane to work with Merro. Your projects on this computer still open and save.";
/** The desktop app's page comes with the app, which tells of its updates itself: a reload brings no newer one. */
const IN_APP = { ...WORDS, updated: "", old: UPDATE_LINE, merro: "Update Corvane to work with Merro" };

/** This copy's API level, and what is said when its server has another. The level moves with the server's. */
export const CorvaneApiLevel = {
  API: 1,
  get WORDS(): typeof WORDS {
    return viaShell() ? IN_APP : WORDS;
  },
};

/** What this page has seen and said of levels. Each kind is said once. */
export const level = { server: null as number | null, old: false, updated: false };

export function sayLevel(kind: "old" | "updated"): void {
  if (level[kind]) return;
  level[kind] = true;
  const { [kind]: text, reload } = CorvaneApiLevel.WORDS;
  if (kind === "old") setReadOnly(text);
  globalThis.dispatchEvent?.(new CustomEvent("corvane:apilevel", { detail: { kind, text, reload } }));
}

/** Compares what a server's answer says of its level with what the first one said. */
export function noteLevel(answer: Response): void {
  const said = answer.headers.get("X-Corvane-API")?.trim() ?? "";
  if (!/^\d{1,6}$/.test(said)) return;
  level.server ??= Number(said);
  if (Number(said) !== level.server) sayLevel("updated");
}
