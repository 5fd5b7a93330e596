import { bytesText, h } from "../../../base";

/** How full the server's disk is, in bytes. */
export interface StorageAnswer {
  total?: number;
  free?: number;
  projects?: number;
  documents?: number;
  deleted?: number;
}

const GB = 1024 ** 3;

export interface Shares {
  parts: { name: string; bytes: number; percent: number }[];
  isLow: boolean;
}

/** The bar's parts in their order. Whatever else fills the disk is one of them, so that they add up to what is used. */
export function sharesOf({ total = 0, free = 0, projects = 0, documents = 0, deleted = 0 }: StorageAnswer): Shares {
  const others = Math.max(0, total - free - projects - documents - deleted);
  const parts = Object.entries({
    Projects: projects,
    Documents: documents,
    "Deleted projects": deleted,
    "Everything else": others,
  });
  return {
    parts: parts.map(([name, bytes]) => ({ name, bytes, percent: Math.min(100, Math.max(0, (100 * bytes) / total)) })),
    isLow: free < Math.max(GB, total / 10),
  };
}

export function storageSection(answer: StorageAnswer | null | undefined): HTMLElement {
  const { total = 0, free = 0, deleted = 0 } = answer ?? {};
  if (!answer || !(total > 0)) return h("p", { text: "This server didn't say how much storage it has." });
  const { parts, isLow } = sharesOf(answer);
  const advice = isLow
    ? "Storage is running low. Download projects you've finished, then delete them here, and empty Deleted Projects to free the space."
    : deleted > 0 && "Deleted projects still take space until you delete them forever.";
  const used = `${bytesText(total - free)} used of ${bytesText(total)}`;
  return h(
    "div",
    { class: "storage" },
    h("p", { class: isLow ? "caution" : null, text: `${bytesText(free)} available of ${bytesText(total)}` }),
    h(
      "div",
      { class: "storage-bar", role: "img", "aria-label": used },
      ...parts.map(({ percent }, place) => h("span", { "data-part": place, style: `width: ${percent}%` })),
    ),
    h(
      "p",
      { class: "storage-key" },
      ...parts.map(({ name, bytes }, place) =>
        h("span", {}, h("i", { "data-part": place }), `${name} ${bytesText(bytes)}`),
      ),
      h("span", {}, h("i"), `Free ${bytesText(free)}`),
    ),
    advice && h("p", { class: "hint", text: advice }),
  );
}
