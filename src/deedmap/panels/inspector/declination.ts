import { h } from "../../../base";
import { DescDraw, formatVariation, Geomag, parseVariation } from "../../../geometry";
import type { SolvedDrawing } from "../../../geometry/types";
import type { MapContext } from "../../context";
import { ddOptions } from "../../layers/layer";
import type { GeoRecord, MapLayer } from "../../types";
import { instrumentOf, sentence } from "./words";

const ABOUT =
  "For an old survey's compass bearings: the declination of its place and year, east or west" +
  " (7 1/2 W turns N 45° E to N 37°30' E). NOAA's magnetic field calculator gives it from 1590 on.";
const CALCULATOR = "https://www.ngdc.noaa.gov/geomag/calculators/magcalc.shtml#declination";

/** Sets how far a drawing's compass bearings are turned, and suggests it for the survey's place and year. */
export function declinationForm(map: MapContext, layer: MapLayer): HTMLElement | null {
  const { st } = map;
  const entry = st.cache.get(layer.id);
  if (!entry?.ddDoc || !entry.dd || !st.writable) return null;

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

  function set(text: string): void {
    if (!st.writable) return;
    const read = text ? parseVariation(text) : null;
    if (read?.error !== undefined) {
      say(sentence(read.error), true);
      declination.focus();
      return;
    }
    if (read) layer.variation = written(read.deg);
    else delete layer.variation;
    // The entry may have been loaded anew since the form was built.
    const now = st.cache.get(layer.id);
    if (now?.ddDoc) now.dd = DescDraw.solve(now.ddDoc, ddOptions(layer));
    map.saving.changed({ now: true });
  }

  function suggest(): void {
    const { text, degrees, refused } = suggestion(year.value.trim(), st.doc?.geo);
    if (degrees !== undefined) declination.value = written(degrees);
    say(text, refused);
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

interface Suggestion {
  text: string;
  degrees?: number;
  refused?: boolean;
}

/** Where a compass pointed at the map's origin in a survey's year. */
function suggestion(year: string, geo?: GeoRecord): Suggestion {
  if (!Geomag.ready()) return { text: "The magnetic models aren't in this copy of Corvane." };
  if (!geo || !Number.isFinite(geo.lat) || !Number.isFinite(geo.lon))
    return {
      text: "Set the map's location first (Location, in the toolbar): the declination depends on the place.",
      refused: true,
    };
  if (!/^\d{4}(\.\d+)?$/.test(year)) return { text: sentence("give the survey's year, e.g. 1699"), refused: true };
  const found = Geomag.declination(geo.lat, geo.lon, Number(year));
  if ("error" in found) return { text: sentence(found.error), refused: true };
  const reason = Geomag.describe(found, geo.lat, geo.lon);
  return {
    text: `Suggested: ${reason}. Choose Set to use it; a declination the survey states is better.`,
    degrees: Math.round(found.deg * 60) / 60,
  };
}

/** "0" says that the drawing's own declination doesn't apply; nothing would say that it does. */
const written = (degrees: number) => (degrees ? formatVariation(degrees) : "0");

const button = (text: string, click: () => void) =>
  h("button", { type: "button", class: "btn small", text, onclick: click });
