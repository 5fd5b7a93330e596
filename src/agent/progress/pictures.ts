import { svg } from "../../base";
import { newId } from "../../frame";
import { swing } from "./compass";
import { turn } from "./globe";
import { knownKind } from "./shown-step";
import type { StepKind } from "./types";

/** The lengths of a page's lines. */
const LINES = [52, 46, 50, 38, 52, 44, 48, 52, 30];

/** A lot's corners, and the part of the loop at which the outline has come to each. */
const CORNERS = [
  [22, 82, 0],
  [52, 17, 0.17],
  [98, 38, 0.29],
  [93, 89, 0.41],
  [49, 103, 0.52],
] as const;

const DEEDS = [
  [29, 82, 0],
  [60, 60, 0.36],
  [91, 38, 0.66],
] as const;

/** Each kind's drawing on a square of 120. How it moves stands in the styles, but for the compass and the globe. */
const DRAWINGS: Readonly<Record<StepKind, () => string>> = {
  search: () => `
    <circle class="paper" cx="60" cy="60" r="52"/>
    <circle class="fine" cx="60" cy="60" r="41"/>
    <path class="line" d="M60 8v13M112 60H99M60 112V99M8 60h13"/>
    <g class="needle"><path class="agent" d="M60 20l9 40H51z"/><path class="ink" d="M60 100l9-40H51z"/></g>
    <circle class="paper" cx="60" cy="60" r="4"/>`,
  read: () => `
    <path class="paper" d="M24 8h52l20 20v84H24z"/>
    <path class="line" d="M76 8v20h20"/>
    <path class="text" d="${LINES.map((length, line) => `M34 ${34 + 8 * line}h${length}`).join("")}"/>
    <rect class="marker" x="30" y="29" width="60" height="10" rx="2"/>`,
  draw: () => `
    <path class="outline" pathLength="1" d="M${CORNERS.map(([x, y]) => `${x} ${y}`).join("L")}z"/>
    ${CORNERS.map(dot(6)).join("")}`,
  draft: () => {
    const light = newId("drafter-light");
    return `
    <radialGradient id="${light}" cx="35%" cy="28%" r="80%">
      <stop class="lit" offset="0"/><stop class="shaded" offset="1"/>
    </radialGradient>
    <circle class="drafter" cx="60" cy="60" r="52"/><circle cx="60" cy="60" r="52" fill="url(#${light})"/>
    <path class="leg" d="M57 36 38 90M63 36l19 54"/>
    <path class="arc" d="M40 74q20 12 40 0"/>
    <path class="ink" d="M57 16h6v10h-6z"/><circle class="ink" cx="60" cy="32" r="8"/>`;
  },
  record: () => `
    <path class="dashes" d="M6 98 114 22"/>
    <path class="link first" pathLength="1" d="M29 82 60 60"/><path class="link second" pathLength="1" d="M60 60 91 38"/>
    ${DEEDS.map(([x, y]) => `<circle class="paper" cx="${x}" cy="${y}" r="13"/>`).join("")}
    ${DEEDS.map(dot(13)).join("")}`,
  think: () => {
    const shade = newId("earth-shade");
    return `
    <radialGradient id="${shade}" cx="34%" cy="30%" r="78%">
      <stop class="lit" offset="0"/><stop class="clear" offset="0.45"/><stop class="shaded" offset="1"/>
    </radialGradient>
    <circle class="agent" cx="60" cy="60" r="46"/>
    <path class="graticule"/><path class="land"/>
    <circle cx="60" cy="60" r="46" fill="url(#${shade})"/>
    <circle class="rim" cx="60" cy="60" r="46"/>`;
  },
};

const dot =
  (radius: number) =>
  ([x, y, at]: readonly [number, number, number]): string =>
    `<circle class="dot" cx="${x}" cy="${y}" r="${radius}" style="--at: ${at}"/>`;

/** A picture of what the agent does. Nothing of the agent's own words goes into it. */
export function art(kind: StepKind): SVGSVGElement {
  const known = knownKind(kind);
  const attributes = { class: "art", viewBox: "0 0 120 120", "data-kind": known, "aria-hidden": "true" };
  const picture = svg("svg", { ...attributes, html: DRAWINGS[known]() });
  if (known === "think") turn(picture);
  if (known === "search") swing(picture.querySelector<SVGGElement>(".needle")!);
  return picture;
}
