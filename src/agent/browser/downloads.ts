import { h } from "../../base";
import type { Core } from "./core";
import { button } from "./elements";

const KEPT_MS = 10_000;

/** The files that the browser in front downloaded. */
export function createTray(core: Core) {
  const { deps, ui } = core;
  let shown = "";

  async function fetchFile(id: string, name: string, open: boolean): Promise<void> {
    try {
      const path = `browser/file?id=${encodeURIComponent(id)}&name=${encodeURIComponent(name)}`;
      const bytes = await (await deps.api(path)).blob();
      if (open) deps.openDoc?.(name, bytes);
      else save(name, bytes);
    } catch {
      core.say("Corvane couldn't fetch that document.", true);
    }
  }

  function rowOf(id: string, name: string): HTMLElement {
    const open = deps.openDoc && button("Open", "Open it in the Document window");
    const keep = button("Save", "Save it to this device");
    open?.addEventListener("click", () => void fetchFile(id, name, true));
    keep.addEventListener("click", () => void fetchFile(id, name, false));
    return h("span", { class: "web-file" }, h("span", { text: name }), open, keep);
  }

  return (): void => {
    const { id = "", downloads = [], skipped = 0 } = core.front() ?? {};
    ui.tray.hidden = !downloads.length && !skipped;
    const key = JSON.stringify([id, downloads, skipped]);
    if (key === shown) return;
    shown = key;
    const are = skipped === 1 ? "download wasn't" : "downloads weren't";
    const note = `${skipped} ${are} kept: a browser keeps at most 20 files, 50 MB each.`;
    ui.tray.replaceChildren(h("b", { text: "Downloads" }), ...downloads.map((name) => rowOf(id, name)));
    if (skipped) ui.tray.append(h("span", { class: "hint", text: note }));
  };
}

function save(name: string, bytes: Blob): void {
  const href = URL.createObjectURL(bytes);
  h("a", { href, download: name }).click();
  setTimeout(() => URL.revokeObjectURL(href), KEPT_MS);
}
