import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import type { ReplyMessage } from "../reply/types";
import { MerroProgress } from "./progress";
import type { ProgressState } from "./types";
import { MerroWorking } from "./working";

afterEach(() => document.body.replaceChildren());

const reply = (fields: Partial<ReplyMessage>): ReplyMessage => ({ role: "merro", content: "", at: 1, ...fields });
const progress = (): ProgressState => {
  const deed = { docs: 0, label: "", year: "1984" };
  return {
    base: { lines: 2 },
    last: {
      title: "",
      has: true,
      lines: 2,
      events: { a: { ...deed, status: "unreviewed" }, b: { ...deed, status: "missing" } },
    },
    found: [{ kind: "filed", id: "a", text: "Book <i>100</i>", at: 1 }],
  };
};

test("a filed deed is checked by the owner, and says so once it is verified", async () => {
  const checked: string[] = [];
  let isVerified = false;
  const message = reply({ streaming: true, prog: progress() });
  const draw = () =>
    MerroProgress.el(message, { verified: () => isVerified, onCheck: (id) => checked.push(id), onReplay() {} });
  const el = draw();
  document.body.append(el);
  await page.getByRole("button", { name: "Check" }).click();
  expect(checked).toEqual(["a"]);
  expect(el.textContent).toBe("1 deed filed0 lines drawn1 to find1 deed in hand, 1 to findFiled: Book <i>100</i>Check");
  expect(el.querySelector("[role=progressbar]")!.getAttribute("aria-valuenow")).toBe("50");

  isVerified = true;
  Object.assign(message, { streaming: false, error: "The line dropped." });
  expect(draw()).toBe(el);
  expect(el.textContent).toContain("Book <i>100</i>VerifiedStopped: 1 deed filed (1984) · 1 still to findReplay");
});

test("the card keeps its picture while the kind of step stays, and the globe stops once nobody sees it", async () => {
  const { card, drawing } = MerroWorking;
  const message = reply({ streaming: true });
  const el = card(message);
  document.body.append(el);
  const picture = () => el.querySelector<SVGElement>(".art")!;
  const globe = picture();
  await expect.poll(() => drawing().frames).toBeGreaterThan(2);
  expect(globe.querySelector(".land")!.getAttribute("d")!.length).toBeGreaterThan(1000);
  expect(card(message)).toBe(el);
  expect(picture()).toBe(globe);

  message.steps = [{ id: "1", kind: "draft", text: "Merro's Drafter is at work", status: "running" }];
  card(message);
  expect([picture().dataset.kind, el.querySelector("p")!.textContent]).toEqual([
    "draft",
    expect.stringContaining("Merro's Drafter is at workBetaMerro · "),
  ]);
  await expect.poll(drawing).toMatchObject({ running: false, earths: 0, shown: -1 });
});
