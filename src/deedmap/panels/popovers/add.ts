import { h, messageOf } from "../../../base";
import type { FileInfo } from "../../../store/types";
import type { MapContext } from "../../context";
import { hasAgent } from "../../format";
import { extension, FILE_ACCEPT } from "../../layers/layer";
import { PROVIDERS } from "../../layers/tiles";
import { entryButton } from "../entry";

/** Everything that can become a layer. */
export function openAdd(map: MapContext): void {
  const panel = h(
    "div",
    { class: "dm-menu" },
    action("upload", "Upload files…", ".descdraw, PDF, PNG, JPEG, TIFF, DXF"),
    action(
      "points",
      "Point file…",
      "Monuments from a CSV or text file (PNEZD or PENZD), in the map's coordinate system",
    ),
    hasAgent(map.deps) && action("merro", "From Merro's files…", "Anything Merro has saved for you"),
    h("hr"),
    h("h2", { class: "dm-menu-heading", text: "Basemaps" }),
    ...Object.entries(PROVIDERS).map(([id, { name, attribution }]) =>
      entryButton({ "data-dm-basemap": id }, name, attribution),
    ),
  );
  map.popovers.open(map.els.addBtn, panel);
}

const MOST_FILES = 80;

/** The files that the research agent has saved, newest first. */
export async function openMerro(map: MapContext): Promise<void> {
  const heading = h("h2", { class: "dm-menu-heading", text: "Merro's files" });
  const list = h("div", { class: "dm-list" }, note("Loading…"));
  map.popovers.open(map.els.addBtn, h("div", { class: "dm-menu wide" }, heading, list));
  try {
    const { files } = await map.deps.apiJSON<{ files: FileInfo[] }>("files/list?scope=outbox");
    const usable = files.filter(({ name }) => FILE_ACCEPT.includes(`.${extension(name)}`)).slice(0, MOST_FILES);
    list.replaceChildren(...usable.map(fileEntry));
    if (!usable.length) list.append(note("Merro hasn't saved any map-ready files yet."));
  } catch (error) {
    list.replaceChildren(note(`Could not list files: ${messageOf(error)}`, "err"));
  }
  map.popovers.place(); // it has grown
}

function fileEntry({ path, name, modified }: FileInfo): HTMLElement {
  const parts = [KINDS.get(extension(name)) ?? "Image", modified && new Date(modified).toLocaleDateString()];
  return entryButton({ "data-dm-merro": path, "data-name": name }, name, parts.filter(Boolean).join(" · "));
}

const KINDS = new Map([
  ["descdraw", "Drawing"],
  ["dxf", "CAD"],
  ["dwg", "CAD"],
]);

const action = (id: string, title: string, more: string) => entryButton({ "data-dm": id }, title, more);

const note = (text: string, kind = "") => h("p", { class: `dm-note ${kind}`, text });
