import { Chain } from "../../chain";
import { svg } from "../../frame";
import type { DotPicture, LotPicture, Picture } from "./layout";
import type { PlacedNotes } from "./notes";
import type { Reading } from "./reading";
import { guideWords, lotTip } from "./words";

/**
 * The drawing's layers, from the bottom up. `lines` to `dots` are cut off at the names while the dates are zoomed. The
 * layers stay; what is in them is made anew at each drawing.
 */
export interface Layers {
  el: SVGSVGElement;
  clip: SVGClipPathElement;
  years: SVGGElement;
  lines: SVGGElement;
  names: SVGGElement;
  band: SVGPathElement;
  dim: SVGRectElement;
  mark: SVGGElement;
  ring: SVGCircleElement;
  dots: SVGGElement;
  now: SVGGElement;
}

/** A tip that ends with the lot's owner on the timeline's date, so it is written again at each step of a drag. */
export interface OwnerTip {
  text: Text;
  before: string;
  after: string;
}

/** What a drawing leaves for the dates, lights and rings that are painted over it. */
export interface Painted {
  tips: Map<string, OwnerTip[]>;
  dots: Map<string, { dot: DotPicture; el: SVGCircleElement }>;
  /** The dots that have a class of their own for now. */
  lit: Map<string, ReadonlySet<string>>;
}

/** What of a drawing taller than its stage is painted: thousands of dots out of sight would cost a drag its frames. */
export interface Reach {
  top: number;
  bottom: number;
}

/** Which of the pane's callbacks lots answer to. */
export interface Editing {
  editable: boolean;
  recordable: boolean;
}

const HELP = "Double-click to record an instrument on it here; right-click for more.";

export function createLayers(): Layers {
  const group = (name: string) => svg("g", { class: `ct-${name}` });
  const layers = {
    clip: svg("clipPath"),
    years: group("years"),
    lines: group("lines"),
    names: group("names"),
    band: svg("path", { class: "ct-band" }),
    dim: svg("rect", { class: "ct-dim" }),
    mark: group("mark"),
    ring: svg("circle", { class: "ct-ring", r: 9 }),
    dots: group("dots"),
    now: group("now"),
  };
  const { clip, years, lines, names, band, dim, mark, ring, dots, now } = layers;
  const clipped = (...parts: Element[]) => svg("g", { class: "ct-clipped" }, ...parts);
  const over = clipped(band, dim, mark, ring, dots);
  const el = svg(
    "svg",
    { class: "ct-drawing", role: "slider", tabindex: 0 },
    clip,
    years,
    clipped(lines),
    names,
    over,
    now,
  );
  return { el, ...layers };
}

export function clear({ el, clip, years, lines, names, band, dim, mark, ring, dots, now }: Layers): void {
  for (const layer of [clip, years, lines, names, mark, dots, now]) layer.replaceChildren();
  for (const part of [band, dim, ring]) part.setAttribute("display", "none");
  el.removeAttribute("viewBox");
  el.removeAttribute("height");
}

let clips = 0;

export function paint(
  layers: Layers,
  picture: Picture,
  { placed }: PlacedNotes,
  reading: Reading,
  editing: Editing,
  { top, bottom }: Reach,
): Painted {
  const { width, height, margins } = picture;
  const reaches = (...ys: number[]) => Math.max(...ys) >= top && Math.min(...ys) <= bottom;
  const painted: Painted = { tips: new Map(), dots: new Map(), lit: new Map() };
  layers.el.setAttribute("viewBox", `0 0 ${width} ${height}`);
  layers.el.setAttribute("height", `${height}`);
  cutOff(layers, picture);
  layers.years.replaceChildren(
    ...picture.years.map(({ x, year }) => svg("text", { x: tenths(x), y: height - 7, text: year })),
  );

  const lines = document.createDocumentFragment();
  const names = document.createDocumentFragment();
  for (const lot of picture.lots.values()) {
    if (!reaches(lot.y, lot.start.y, lot.joins?.y ?? lot.y)) continue;
    const tips: OwnerTip[] = [];
    painted.tips.set(lot.lot.id, tips);
    if (lot.empty) paintStub(lot);
    else paintLot(lot, tips);
  }
  for (const { candidate, spot } of placed) {
    if (!reaches(spot.y)) continue;
    const { line, kind, text } = candidate;
    const place = { x: tenths(spot.x), y: tenths(spot.y), "text-anchor": spot.anchor };
    lines.append(svg("text", { class: `ct-${kind}`, ...place }, title(picture.words.get(line)!), text));
  }
  layers.lines.replaceChildren(lines);
  layers.names.replaceChildren(names);

  const dots = document.createDocumentFragment();
  for (const dot of picture.dots) if (picture.shows(dot.cx) && reaches(dot.cy)) dots.append(...paintDot(dot));
  layers.dots.replaceChildren(dots);
  return painted;

  function paintLot(drawn: LotPicture, tips: OwnerTip[]): void {
    const { lot, y, end, start, guide, root, name } = drawn;
    const tip = lotTip(reading, lot);
    lines.append(svg("path", { class: "ct-line", d: lineOf(drawn) }));
    lines.append(stroke("ct-tip", end, start.x, y, ownerTip(tip)));
    if (guide) {
      lines.append(svg("path", { class: "ct-guide", d: level(guide[0], guide[1], y) }));
      lines.append(stroke("ct-tip ct-guide-tip", guide[0], guide[1], y, title(guideWords(reading, lot))));
    }
    if (editing.editable) {
      const help = editing.recordable ? `\n${HELP}` : "";
      lines.append(stroke("ct-edit", end, start.x, y, ownerTip(tip, help), lot.id));
      if (guide) lines.append(stroke("ct-edit", guide[0], guide[1], y, title(guideWords(reading, lot) + help), lot.id));
    }
    if (root) lines.append(svg("circle", { class: "ct-root", cx: tenths(start.x), cy: tenths(y), r: 2.5 }));
    if (name) names.append(nameOf(drawn, ownerTip(tip)));

    function ownerTip(before: string, after = ""): SVGTitleElement {
      const text = document.createTextNode(before + after);
      tips.push({ text, before, after });
      return svg("title", null, text);
    }
  }

  function paintStub(drawn: LotPicture): void {
    const { lot, y, end, foot } = drawn;
    const words = picture.words.get(lot.id)!;
    const reach = foot + Math.sign(foot - end) * 30;
    lines.append(svg("path", { class: "ct-line ct-stub", d: level(end, foot, y) }));
    lines.append(stroke("ct-tip", end, reach, y, title(words)));
    if (editing.editable) {
      const help = editing.recordable ? " Double-click to record its first instrument; right-click for more." : "";
      lines.append(stroke("ct-edit", end, reach, y, title(words + help), lot.id));
    }
    names.append(nameOf(drawn, title(`${Chain.lotTitle(lot.name)}\nNo instrument yet`)));
  }

  function nameOf({ name, y }: LotPicture, tip: SVGTitleElement): SVGGElement {
    const place = { x: margins.left - 10, y: tenths(y + 5), "text-anchor": "end" };
    return svg("g", { class: "ct-label" }, tip, svg("text", { class: `ct-${name!.kind}`, ...place, text: name!.text }));
  }

  function paintDot(dot: DotPicture): SVGCircleElement[] {
    const { event, r, documented } = dot;
    const place = { cx: tenths(dot.cx), cy: tenths(dot.cy) };
    const status = typeof event.src.status === "string" ? event.src.status : "unreviewed";
    const look = documented ? "ct-dot documented" : "ct-dot";
    const el = svg("circle", {
      class: look,
      "data-status": status || "unreviewed",
      "data-event": event.id,
      ...place,
      r,
    });
    painted.dots.set(event.id, { dot, el });
    return documented ? [el, svg("circle", { class: "ct-page", ...place, r: 1.8 })] : [el];
  }
}

/** Zoomed, lines and dots end short of the names. Each drawing's cut has an id of its own in the page. */
function cutOff({ el, clip }: Layers, { zoomed, clipLeft, width, height }: Picture): void {
  const id = zoomed ? `ct-clip-${++clips}` : "";
  clip.id = id;
  clip.replaceChildren(
    ...(zoomed ? [svg("rect", { x: clipLeft, y: 0, width: Math.max(0, width - clipLeft), height })] : []),
  );
  for (const part of el.querySelectorAll(".ct-clipped")) {
    if (zoomed) part.setAttribute("clip-path", `url(#${id})`);
    else part.removeAttribute("clip-path");
  }
}

const title = (text: string): SVGTitleElement => svg("title", { text });

/** An invisible stroke, wide enough for a hand. */
function stroke(className: string, from: number, to: number, y: number, tip: SVGTitleElement, lot?: string) {
  return svg("path", { class: className, d: level(from, to, y), "data-lot": lot }, tip);
}

/** Tenths of a pixel are seen by nobody, and long numbers cost time to write and to read. */
export const tenths = (value: number): number => Math.round(value * 10) / 10;

const level = (from: number, to: number, y: number) => `M${tenths(from)} ${tenths(y)}H${tenths(to)}`;

/** From where it joins another lot, along its own row, to its start. */
function lineOf({ joins, end, y, foot, start, split }: LotPicture): string {
  const from = joins
    ? `M${tenths(joins.x)} ${tenths(joins.y)}L${tenths(end)} ${tenths(y)}`
    : `M${tenths(end)} ${tenths(y)}`;
  return `${from}H${tenths(foot)}${split ? `L${tenths(start.x)} ${tenths(start.y)}` : ""}`;
}
