import type { EventRecord } from "../../chain/types";

/** Who conveys to whom. */
export const partiesOf = ({ grantor, grantee }: EventRecord): string => `${grantor || "?"} → ${grantee || "?"}`;
