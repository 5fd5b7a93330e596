import { h } from "../../../base";
import { formatVariation, loadDescDraw } from "../../../geometry";
import type { SolvedDrawing } from "../../../geometry/types";
import type { MapContext } from "../../context";
import { suggestDeclination } from "../../earth/north";
import { middleOf, turnToNorth } from "../../layers/drawings/north";
import type { MapLayer } from "../../types";
import { instrumentOf, sentence } from "./words";

const ABOUT =
  "For an old survey's compass bearings: the declination of its place and year, east or west" +
  " (7 1/2 W turns N 45° E to N 37°30' E). NOAA's magnetic field calculator gives it from 1590 on.";
const CALCULATOR = "https://www.ngdc.noaa.gov/geomag/calculators/magcalc.shtml#declination";

/** Sets how far a drawing's compass bearings are turned, and suggests it for the survey's place and year. */
export function declinationForm(map: MapContext, layer: MapLayer): HTMLElement | null {
  const { st } = map;
  const entry = st.cache.get(layer.id);
  if (!entry?.dd || !st.writable) return null;

  const declination = h("input", {
    class: "field",
    placeholder: "e.g. 7 1/2 W",
    "aria-label": "Magnetic declination",
    value: layer.variation ?? "",
  });
  const year = h("input", {
    class: "field",
    inputmode: "decimal",
    placeholder: "Year",
    "aria-label": "Year of the survey",
    value: surveyYear(entry.dd),
  });
  const note = h("p", { class: "dm-note", role: "status", text: ABOUT });

  function say(text: string, isError = false): void {
    note.textContent = text;
    note.classList.toggle("err", isError);
  }

  async function set(text: string): Promise<void> {
    if (!st.writable) return;
    const read = text ? (await loadDescDraw()).parseVariation(text) : null;
    if (read?.error !== undefined) {
      say(sentence(read.error), true);
      declination.focus();
      return;
    }
    if (st.doc?.geo?.crs) await map.coords.ready();
    if (!st.writable || map.layerById(layer.id) !== layer) return;
    if (read) layer.variation = written(read.deg);
    else delete layer.variation;
    turnToNorth(map, layer);
    map.saving.changed({ now: true });
  }

  async function suggest(): Promise<void> {
    const at = middleOf(map, layer);
    const found = await suggestDeclination(st.doc?.geo, at && { at }, year.value.trim(), "the toolbar");
    if ("problem" in found) {
      say(found.problem, found.refused);
      return;
    }
    declination.value = written(found.degrees);
    say(`Suggested: ${found.reason}. Choose Set to use it; a declination the survey states is better.`);
  }

  /** What is typed in a box is neither the map's nor the menu's. */
  const typing = (enter: () => void) => (event: KeyboardEvent) => {
    event.stopPropagation();
    if (event.key !== "Enter" || event.isComposing) return;
    event.preventDefault();
    enter();
  };
  const submit = () => set(declination.value.trim());
  declination.addEventListener("keydown", typing(submit));
  year.addEventListener("keydown", typing(suggest));

  function surveyYear(drawing: SolvedDrawing): string {
    if (st.timeline) return String(Math.floor(st.timeline.key));
    const { signed, recorded } = instrumentOf(drawing);
    const dates = [signed, recorded].map((date) => /\d{4}/.exec(String(date ?? ""))?.[0]);
    return dates.find(Boolean) ?? "";
  }

  return h(
    "div",
    { class: "dm-declination" },
    h(
      "div",
      { class: "dm-control" },
      h("span", { text: "Magnetic declination" }),
      declination,
      button("Set", submit),
      layer.variation ? button("Clear", () => set("")) : null,
    ),
    h(
      "div",
      { class: "dm-control" },
      h("span", { text: "Suggest it for the survey's year" }),
      year,
      button("Suggest", suggest),
    ),
    note,
    h("a", { href: CALCULATOR, target: "_blank", rel: "noopener noreferrer", text: "NOAA's calculator" }),
  );
}

/** "0" says that the drawing's own declination doesn't apply; nothing would say that it does. */
const written = (degrees: number) => (degrees ? formatVariation(degrees) : "0");

const button = (text: string, click: () => void) =>
  h("button", { type: "button", class: "btn small", text, onclick: click });
