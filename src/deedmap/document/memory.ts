import { keep, kept } from "../../base";

const PREFIX = "corvane.dm.";

/** What this computer remembers of the map window. */
export const recall = <T>(key: string, otherwise: T): T => kept(PREFIX + key, otherwise);

export const remember = (key: string, value: unknown) => keep(PREFIX + key, value);
