import { Chain } from "../../chain";
import type { ChainDoc } from "../../chain/types";
import { create } from "../timeline";
import { type Font, type Measure, TEXT_KINDS, type TextKind } from "./fonts";
import { layOut, type Picture, type Scene } from "./layout";
import { readChain } from "./reading";

export const TODAY = 2020;

/** Every letter 8 pixels wide, and reaching 11 above and 3 below its line. */
export function measureAt(px: number): Measure {
  const font: Font = { font: "", px, asc: 11, desc: 3 };
  const fonts = Object.fromEntries(TEXT_KINDS.map((kind) => [kind, font])) as Record<TextKind, Font>;
  return { fonts, width: (text) => text.length * 8 };
}

/** A chain laid out from 1900 to 2020, about 10 pixels a year. */
export function pictureOf(doc: ChainDoc, more: Partial<Scene> = {}): Picture {
  const reading = readChain(Chain.build(doc));
  const timeline = create();
  timeline.setRange(1900, TODAY);
  const scene = { reading, timeline, measure: measureAt(16), width: 1316, height: 300, today: TODAY };
  return layOut({ ...scene, shown: { f0: 0, f1: 1 }, ...more });
}
