import { expect, test } from "vitest";
import { Chain } from "../../chain";
import type { ChainDoc } from "../../chain/types";
import { describeName } from "./names";

const deed = (id: string, date: string, grantor: string, grantee: string) => ({
  id,
  line: "A",
  date,
  grantor,
  grantee,
});
const graph = Chain.build({
  chain: "0.1",
  lines: [{ id: "A", name: "A" }],
  events: [deed("d1", "1950", "Ann Howe", "Seth Pike and Tom Lane"), deed("d2", "1960", "Seth Pike", "Ned Roe")],
} as unknown as ChainDoc);

test.each([
  ["d1", "grantee", "Seth Pike and Tom Lane"],
  ["d2", "grantor", "Seth Pike"],
  ["d2", "grantee", "Ned Roe"],
])("the viewer names whom the deed %s has as its %s", (id, role, name) => {
  expect(describeName(graph, Chain.titleFlow(graph), { id, role })?.name).toBe(name);
});
