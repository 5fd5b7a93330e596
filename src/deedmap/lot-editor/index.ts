import type { LotEditors } from "./types";

/** Drawing lots by hand: to come. Until then every edition is without it. */
export const DeedMapLotEditor: LotEditors | undefined = undefined;
