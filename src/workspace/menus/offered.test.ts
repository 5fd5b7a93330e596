import { expect, test } from "vitest";
import type { Commands, MenuItem } from "../../frame/types";
import { offered } from "./offered";

const commands = { get: (id: string) => (id === "file.open" ? { id } : null) } as unknown as Commands;
const LINE: MenuItem = { separator: true };

test("a menu leaves out what this copy lacks, and the lines around it", () => {
  const menu = [
    { command: "merro.jobs" },
    LINE,
    { command: "file.open" },
    LINE,
    { command: "merro.ask" },
    LINE,
    { label: "More", items: () => [{ command: "merro.ask" }, { command: "file.open" }] },
  ];
  const [open, line, more, ...rest] = offered(menu, commands) as MenuItem[];
  expect([open, line, rest]).toEqual([{ command: "file.open" }, LINE, []]);
  expect((more!.items as () => MenuItem[])()).toEqual([{ command: "file.open" }]);
});
