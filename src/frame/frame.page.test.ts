import axe from "axe-core";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import "../page/styles/index.css";
import { CorvaneKeys } from "./keys/keymap";
import { type MadeUpPage, madeUpPage } from "./made-up-page.fixture";
import { drag, mouse, type Point, press } from "./mouse.fixture";

let frame: MadeUpPage;
let kept: Map<string, string>;

const store = {
  get: (key: string, byDefault: unknown) => (kept.has(key) ? JSON.parse(kept.get(key)!) : byDefault),
  set: (key: string, value: unknown) => kept.set(key, JSON.stringify(value)),
};

beforeEach(async () => {
  await page.viewport(1280, 800);
  kept = new Map();
  frame = madeUpPage({ store });
});
afterEach(() => frame.destroy());

function reload(): void {
  frame.destroy();
  frame = madeUpPage({ store });
}

/** "map | (doc / chain) | flow", as the windows lie on the screen. */
function seen(): string {
  const write = (tree: unknown): string => {
    if (tree === null || typeof tree === "string") return tree ?? "nothing";
    const { dir, kids } = tree as { dir: string; kids: unknown[] };
    const parts = kids.map((kid) => (typeof kid === "string" ? kid : `(${write(kid)})`));
    return parts.join(dir === "row" ? " | " : " / ");
  };
  return write(frame.windows.state.tree);
}

const boxOf = (id: string) => frame.pane(id).getBoundingClientRect();
const headOf = (id: string): Point => ({ x: boxOf(id).x + 150, y: boxOf(id).y + 18 });

function middleOf(id: string, dx = 0, dy = 0): Point {
  const { x, y, width, height } = boxOf(id);
  return { x: x + width / 2 + dx, y: y + height / 2 + dy };
}

describe("a window moved by its header", () => {
  test.each<[string, () => Point, string]>([
    ["left of another", () => middleOf("doc", -56), "map | ((flow | doc) / chain)"],
    ["right of another", () => middleOf("doc", 56), "map | ((doc | flow) / chain)"],
    ["above another", () => middleOf("chain", 0, -56), "map | (doc / flow / chain)"],
    ["below another", () => middleOf("map", 0, 56), "(map / flow) | (doc / chain)"],
    ["in another's place", () => middleOf("chain"), "map | (doc / flow) | chain"],
    ["along the left edge", () => ({ x: 20, y: 300 }), "flow | map | (doc / chain)"],
    ["along the top edge", () => ({ x: 700, y: boxOf("map").y + 20 }), "flow / (map | (doc / chain))"],
    ["along the bottom edge", () => ({ x: 700, y: 780 }), "(map | (doc / chain)) / flow"],
    ["nowhere", () => middleOf("map", 0, 190), "map | (doc / chain) | flow"],
  ])("docks %s", async (_, to, result) => {
    expect(seen()).toBe("map | (doc / chain) | flow");
    await drag(headOf("flow"), middleOf("flow"), to());
    expect(seen()).toBe(result);
    expect(document.body.className).toBe("");
  });

  test("stays where it was when Escape ends the move, or when there was none", async () => {
    await press(headOf("flow"), middleOf("map"));
    await userEvent.keyboard("{Escape}");
    await mouse("mouseReleased", middleOf("map"), 0);
    const { x, y } = headOf("flow");
    await drag({ x, y }, { x: x - 3, y: y + 4 });
    expect(seen()).toBe("map | (doc / chain) | flow");
  });
});

describe("the room between windows", () => {
  const gap = () => page.getByRole("separator", { name: "Resize the windows side by side" }).first();
  const isNow = (width: number) => expect.poll(() => boxOf("map").width).toBe(width);

  test("is dragged, moved by keys and evened out again, and a reload keeps it", async () => {
    const before = boxOf("map").width;
    const edge = { x: boxOf("map").right + 2, y: 200 };
    await drag(edge, { x: edge.x - 60, y: 200 }, { x: edge.x - 100, y: 240 });
    await isNow(before - 100);

    (gap().element() as HTMLElement).focus();
    await userEvent.keyboard("{ArrowRight}{ArrowRight}{ArrowDown}");
    await isNow(before - 68);
    reload();
    await isNow(before - 68);
    (gap().element() as HTMLElement).focus();
    await userEvent.keyboard("{Home}");
    await isNow(220);
    await userEvent.keyboard("{Enter}");
    await isNow(before);
  });

  test("moves both ways from a corner", async () => {
    const doc = boxOf("doc");
    await drag({ x: doc.left, y: doc.bottom }, { x: doc.left + 30, y: doc.bottom - 50 });
    expect(boxOf("doc").left).toBe(doc.left + 30);
    expect(boxOf("doc").bottom).toBe(doc.bottom - 50);
    expect(boxOf("doc").right).toBe(doc.right);
  });
});

describe("a closed window", () => {
  test("comes back where it was, also after a reload", async () => {
    const { x, y, width, height } = boxOf("chain");
    await page.getByRole("button", { name: "Close the Chain of Title window" }).click();
    expect(seen()).toBe("map | doc | flow");
    reload();
    expect(seen()).toBe("map | doc | flow");
    expect(frame.pane("chain")).not.toBeVisible();
    frame.windows.open("chain");
    expect(boxOf("chain")).toMatchObject({ x, y, width, height });
  });

  test("gives its room back to the window that it had taken it from", () => {
    frame.windows.close("flow");
    const before = [boxOf("map").width, boxOf("doc").width];
    frame.windows.dockAt("flow", "map", "right");
    for (const times of [1, 2]) {
      if (times === 2) frame.windows.open("flow");
      expect(boxOf("doc").width).toBeCloseTo(before[1]!, -1);
      if (times === 2) frame.windows.close("chain"); // also when another window went meanwhile
      frame.windows.close("flow");
      expect([boxOf("map").width, boxOf("doc").width]).toEqual(before);
    }
  });

  test("leaves the arrangement to Show all when all were hidden", () => {
    frame.windows.close("flow");
    const before = frame.windows.snapshot().tree;
    frame.windows.hideAll();
    expect(seen()).toBe("nothing");
    expect(page.getByText("Every window is closed.").element()).toBeVisible();
    reload();
    frame.windows.showAll();
    expect(frame.windows.snapshot().tree).toMatchObject({ kids: [...(before as { kids: unknown[] }).kids, "flow"] });
  });

  test("once one was opened by hand, Show all opens the others where each was", () => {
    frame.windows.hideAll();
    frame.windows.open("doc");
    frame.windows.showAll();
    expect(frame.windows.state.hidden).toBeUndefined();
    expect(frame.windows.state.closed).toEqual({});
  });
});

test("windows that wait are laid out once, in the layout that the page starts with", () => {
  const isSeen = (id: string) => boxOf(id).width > 0;
  const onChange = vi.fn();
  frame.destroy();
  frame = madeUpPage({ waits: true, onChange });
  expect(["map", "doc", "chain", "flow"].filter(isSeen)).toEqual([]);

  frame.windows.setLayout({ tree: "doc", closed: { map: "docked", chain: "docked", flow: "docked" } });
  expect(["map", "doc", "chain", "flow"].filter(isSeen)).toEqual(["doc"]);
  expect(onChange).toHaveBeenCalledOnce();
});

test("a layout of windows of their own docks them where none can open", () => {
  const snapshot = frame.windows.snapshot();
  const popped = { doc: { x: 0, y: 0, w: 500, h: 500 } };
  expect(
    frame.windows.setLayout({ ...snapshot, tree: "map", closed: { chain: "docked", flow: "docked" }, popped }),
  ).toBe(0);
  expect(seen()).toBe("map | doc");
  frame.windows.setLayout(snapshot);
  expect(frame.windows.snapshot()).toEqual(snapshot);
});

describe("without a mouse", () => {
  test("the menus hide a window and dock another", async () => {
    const clock = vi.spyOn(Event.prototype, "timeStamp", "get").mockReturnValue(1); // letters typed slowly are words of their own
    await userEvent.keyboard("{F10}{ArrowRight}{ArrowDown}cha{Enter}");
    clock.mockRestore();
    expect(seen()).toBe("map | doc | flow");
    await userEvent.keyboard("{ArrowUp}{ArrowUp}{ArrowRight}{End}{Enter}");
    expect(seen()).toBe("(map | doc) / flow");
    expect(document.activeElement).toHaveTextContent("Window");
  });

  test("a command answers the key its owner gave it, and no longer the old one", async () => {
    CorvaneKeys.set("window.hideAll", "Alt+J");
    await userEvent.keyboard("{Alt>}h{/Alt}");
    expect(seen()).not.toBe("nothing");
    await userEvent.keyboard("{Alt>}j{/Alt}");
    expect(seen()).toBe("nothing");
    CorvaneKeys.resetAll();
  });
});

test("a narrow page stacks the windows in the tree's order, also on paper, and shows the one that is asked for", async () => {
  frame.windows.swap("map", "flow");
  await page.viewport(760, 800);
  await expect.poll(() => boxOf("map").width).toBeGreaterThan(740);
  const tops = ["flow", "doc", "chain", "map"].map((id) => boxOf(id).top);
  expect(tops).toEqual(tops.toSorted((one, other) => one - other));
  expect(boxOf("map").top).toBeGreaterThan(800);
  frame.windows.open("map");
  expect(boxOf("map").top).toBeLessThan(800);
  await cdp().send("Emulation.setEmulatedMedia", { media: "print" });
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(boxOf("map").width).toBeGreaterThan(740);
  await cdp().send("Emulation.setEmulatedMedia", { media: "" });
  await page.getByRole("menuitem", { name: "Menu" }).click();
  await expect.element(page.getByRole("menuitem", { name: "Hide all" })).toBeVisible();
  await page.viewport(761, 800);
  await expect.poll(() => boxOf("map").width).toBeLessThan(400);
});

test.each([
  ["", "light"],
  ["", "dark"],
  ["fieldbook", "light"],
  ["fieldbook", "dark"],
])("everybody can use it: %s %s", async (look, theme) => {
  const { dataset } = document.documentElement;
  if (look) dataset.look = look;
  dataset.theme = theme;
  await userEvent.keyboard("{F10}{ArrowRight}{ArrowDown}");
  // An open menu belongs to its button, not to a region of the page.
  const { violations } = await axe.run({ rules: { region: { enabled: false } } });
  delete dataset.look;
  delete dataset.theme;
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join()}`)).toEqual([]);
});
