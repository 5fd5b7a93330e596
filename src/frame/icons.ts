import { svg } from "../base";

/**
 * One drawn set for the whole app: a 16 by 16 square, one stroke, the colour of the words beside it. Each is the data
 * of a single path.
 */
const PATHS = {
  // Files and editing
  open: "M1.5 13V3h4l1.5 2h6v2M1.5 13l2-6h11l-2 6z",
  undo: "M5.5 3 2.5 6l3 3M2.5 6h7a3.75 3.75 0 0 1 0 7.5H6",
  redo: "M10.5 3l3 3-3 3M13.5 6h-7a3.75 3.75 0 0 0 0 7.5H10",
  trash: "M2.5 4h11M6 4V2.5h4V4M4 4l.75 9.5h6.5L12 4M6.75 6.5v4.5M9.25 6.5v4.5",
  attach: "M12.5 7.5 7.75 12.25a2.65 2.65 0 0 1-3.75-3.75l5.25-5.25a1.75 1.75 0 0 1 2.5 2.5L6.75 10.75",
  // The app
  search: "M11 6.75a4.25 4.25 0 1 1-8.5 0 4.25 4.25 0 0 1 8.5 0M10 10l3.75 3.75",
  warning: "M8 2 14.5 13.5h-13zM8 6.5v3.25M8 11.5v.25",
  bug: "M5 6.5h6v3.75a3 3 0 0 1-6 0zM5.75 6.5V5.25a2.25 2.25 0 0 1 4.5 0V6.5M2 5l3 2M14 5l-3 2M1.75 9.25H5M11 9.25h3.25M2.5 13.5 5.25 11.5M13.5 13.5l-2.75-2",
  refresh: "M13.25 8A5.25 5.25 0 1 1 11.5 4.1M13.25 1.75V4.9H10.1",
  calendar: "M2.5 3.5h11v10h-11zM2.5 6.5h11M5.25 2v3M10.75 2v3",
  person: "M10.5 5a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0M3 14c0-3 2-4.75 5-4.75S13 11 13 14",
  send: "M2 2.5 14.25 8 2 13.5 3.75 8zM3.75 8h5",
  stop: "M4 4h8v8H4z",
  speak: "M6 3.75a2 2 0 0 1 4 0V7.5a2 2 0 0 1-4 0zM3.75 7.25a4.25 4.25 0 0 0 8.5 0M8 11.5V14",
  // Marks
  check: "M3 8.5 6.5 12 13 4.5",
  close: "M3.75 3.75l8.5 8.5M12.25 3.75l-8.5 8.5",
  plus: "M8 3v10M3 8h10",
  minus: "M3 8h10",
  more: "M4.25 8a.75.75 0 1 1-1.5 0 .75.75 0 0 1 1.5 0M8.75 8a.75.75 0 1 1-1.5 0 .75.75 0 0 1 1.5 0M13.25 8a.75.75 0 1 1-1.5 0 .75.75 0 0 1 1.5 0",
  menu: "M2.5 4.25h11M2.5 8h11M2.5 11.75h11",
  left: "M10 3.5 5.5 8l4.5 4.5",
  right: "M6 3.5 10.5 8 6 12.5",
  up: "M3.5 10 8 5.5l4.5 4.5",
  down: "M3.5 6 8 10.5 12.5 6",
  // Windows
  map: "M1.5 4 6 2.25 10 4l4.5-1.75V12L10 13.75 6 12l-4.5 1.75zM6 2.25V12M10 4v9.75",
  document: "M3.5 1.5h9v13h-9zM5.75 4.75h4.5M5.75 7.25h4.5M5.75 9.75h3",
  chain: "M2 3.5h12M2 8h12M2 12.5h12M5.25 2.25v2.5M10.5 6.75v2.5M7.25 11.25v2.5",
  flow: "M5.5 1.5h5v3.5h-5zM1.5 11h5v3.5h-5zM9.5 11h5v3.5h-5zM8 5v3M4 11V8h8v3",
  browser: "M1.5 2.5h13v11h-13zM1.5 5.75h13M3.75 4.1h.01M5.75 4.1h.01",
  chat: "M2 2.5h12v8.5H7.5L4.5 14v-3H2z",
  costs:
    "M14 8A6 6 0 1 1 2 8a6 6 0 0 1 12 0M9.9 6C9.5 5.3 8.9 5 8 5 6.9 5 6.1 5.5 6.1 6.4c0 2.1 3.9 1 3.9 3.2 0 .9-.8 1.4-2 1.4-1 0-1.7-.4-2-1.1M8 3.9v8.2",
  work: "M1.5 5h13v8.5h-13zM5.5 5V2.5h5V5M1.5 8.75h13",
  popOut: "M7 3.5H1.5v8.5h11V9M5 14.5h4M9.5 1.5h5v5M14.5 1.5 8.75 7.25",
  popIn: "M7 3.5H1.5v8.5h11V9.5M5 14.5h4M9 2v5h5M9 7l5.5-5.5",
  minimize: "M3.5 12h9",
  maximize: "M3.5 3.5h9v9h-9z",
  restore: "M3 5.5h7.5V13H3zM5.5 5.5V3H13v7.5h-2.5",
  full: "M9.5 2.5h4v4M13.5 2.5l-11 11M6.5 13.5h-4v-4",
  leaveFull: "M9.25 2.75v4h4M14 2 9.25 6.75M6.75 13.25v-4h-4M2 14l4.75-4.75",
  // The map and its layers
  layers: "M8 2 14.5 5.5 8 9 1.5 5.5zM1.5 8.25 8 11.75l6.5-3.5M1.5 11 8 14.5l6.5-3.5",
  eye: "M1.5 8C3 5.25 5.25 4 8 4s5 1.25 6.5 4c-1.5 2.75-3.75 4-6.5 4S3 10.75 1.5 8M9.75 8a1.75 1.75 0 1 1-3.5 0 1.75 1.75 0 0 1 3.5 0",
  eyeOff:
    "M4.25 5C3 5.75 2.25 6.75 1.5 8 3 10.75 5.25 12 8 12c1.25 0 2.25-.25 3.25-.75M7 4.1C10.25 3.75 12.75 5 14.5 8c-.5 1-1.1 1.75-1.75 2.3M2.5 2.5l11 11",
  lock: "M3.5 7h9v6.5h-9zM5.5 7V5a2.5 2.5 0 0 1 5 0v2M8 9.5V11",
  unlock: "M3.5 7h9v6.5h-9zM5.5 7V4.75a2.5 2.5 0 0 1 4.85-.85M8 9.5V11",
  opacity: "M14 8A6 6 0 1 1 2 8a6 6 0 0 1 12 0M8 2v12M8 4.5h4.75M8 7h5.75M8 9.5h5.75M8 12h4.25",
  fit: "M2.5 5V2.5H5M11 2.5h2.5V5M13.5 11v2.5H11M5 13.5H2.5V11M5.5 5.5h5v5h-5z",
  zoomIn: "M11 6.75a4.25 4.25 0 1 1-8.5 0 4.25 4.25 0 0 1 8.5 0M10 10l3.75 3.75M6.75 5v3.5M5 6.75h3.5",
  zoomOut: "M11 6.75a4.25 4.25 0 1 1-8.5 0 4.25 4.25 0 0 1 8.5 0M10 10l3.75 3.75M5 6.75h3.5",
  place:
    "M8 14.5C5 11 3.5 8.75 3.5 6.25a4.5 4.5 0 0 1 9 0C12.5 8.75 11 11 8 14.5M9.5 6.25a1.5 1.5 0 1 1-3 0 1.5 1.5 0 0 1 3 0",
  ruler: "M1.5 10.5 10.5 1.5l4 4-9 9zM4 8l1.5 1.5M6.5 5.5 8.75 7.75M9 3l1.5 1.5",
  move: "M8 1.5v13M1.5 8h13M6 3.5l2-2 2 2M6 12.5l2 2 2-2M3.5 6l-2 2 2 2M12.5 6l2 2-2 2",
  select: "M3 2l9.5 5.25-4 1.25-2 4z",
  monument: "M10.5 8a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0M8 1.5v4M8 10.5v4M1.5 8h4M10.5 8h4",
  line: "M4.25 11.75l7.5-7.5M4.5 13a1.5 1.5 0 1 1-3 0 1.5 1.5 0 0 1 3 0M14.5 3a1.5 1.5 0 1 1-3 0 1.5 1.5 0 0 1 3 0",
  lot: "M3 12.5 4.5 4l8.5-1.5v10z",
  bearing: "M3 13.5v-11M3 13.5 12.5 4M9.25 3.5H13v3.75M3 7a6.5 6.5 0 0 1 4.6 1.9",
  highlight: "M5 10.5 10.5 2.5l3 2L8 12.5zM5 10.5 3.5 13.5 8 12.5M2 15h12",
} as const;

export type IconName = keyof typeof PATHS;

const LOOK = { fill: "none", stroke: "currentColor", "stroke-linecap": "round", "stroke-linejoin": "round" };

/** A new picture, 16 pixels high unless the styles say otherwise. Its words are on the control that holds it. */
export function icon(name: IconName, className = "icon"): SVGSVGElement {
  return svg(
    "svg",
    {
      ...LOOK,
      class: className,
      viewBox: "0 0 16 16",
      "stroke-width": 1.25,
      "aria-hidden": "true",
      focusable: "false",
    },
    svg("path", { d: PATHS[name] }),
  );
}

/** The same as markup, for a command's `icon`. */
export function iconMarkup(name: IconName): string {
  const look = Object.entries(LOOK).map(([attribute, value]) => `${attribute}="${value}"`);
  return `<svg class="icon" viewBox="0 0 16 16" stroke-width="1.25" ${look.join(" ")} aria-hidden="true" focusable="false"><path d="${PATHS[name]}"/></svg>`;
}
