import type { SecretKind, Tab } from "../types";

export type IsHidden = (value: unknown) => boolean;

/** To come: until then no address passes. */
export const plainUrl = (
  _address: string,
  _secret?: ReadonlyMap<string, SecretKind>,
  _hidden?: IsHidden,
  _plain?: ReadonlySet<string>,
): string => "";

/** To come. */
export const hiddenOf =
  (_: Tab): IsHidden =>
  () =>
    true;
