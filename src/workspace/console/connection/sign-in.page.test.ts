import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { desktopBridge } from "../../../base";
import type { ConnectAnswer } from "../../../base/types";
import { madeUpConsole } from "../made-up-console.fixture";

let answers: ConnectAnswer[];
let calls: unknown[];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  [answers, calls] = [[], []];
  vi.stubGlobal("CorvaneDesktop", {
    async merroConnect(agent?: string) {
      calls.push(agent ?? "connect");
      return answers.shift() ?? new Promise(() => {});
    },
    merroLeave: async () => void calls.push("leave"),
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const DEVICE = { MERRO: false, MERRO_SIGNIN: true, DESK_CONNECT: true };
const button = (name: string) => page.getByRole("button", { name, exact: true });

test("one try at a time, and its steps show in the chat", async () => {
  const { parts } = madeUpConsole({}, DEVICE);
  await button("Sign In").click();
  parts.signIn.merroSignInDialog();
  await expect.element(page.getByText("Signing in to Merro…")).toBeVisible();
  expect(calls).toEqual(["connect"]);
});

test("after too many tries the Hub is left alone, and a second such answer counts down anew", async () => {
  const { parts, chat } = madeUpConsole({}, DEVICE);
  answers = [{ state: "busy" }, { state: "busy", say: "Still too many." }];
  await button("Sign In").click();
  await expect.element(button("Try Again in 60s")).toBeDisabled();
  await parts.signIn.merroConnectDialog();
  expect(calls).toHaveLength(1);

  vi.setSystemTime(Date.now() + 61_000);
  await button("Try Again").click();
  await expect.element(page.getByText("Still too many.")).toBeVisible();
  await expect.element(button("Try Again in 60s")).toBeDisabled();
  expect(page.getByRole("dialog").query()).toBeNull();

  chat.el.hidden = true; // out of sight, a window says it
  chat.el.style.display = "none";
  await parts.signIn.merroConnectDialog();
  await expect.element(page.getByRole("dialog").getByText("Still too many.")).toBeVisible();
  expect(calls).toHaveLength(2);
  await button("Close").first().click();
});

test("of several agents the owner chooses one, and its project goes along", async () => {
  const { parts, host, toasts } = madeUpConsole({}, DEVICE);
  answers = [
    {
      state: "choose",
      agents: [
        { id: "a", name: "Howe & Sons", state: "on" },
        { id: "b", name: "", state: "on" },
      ],
    },
    { state: "ready" },
  ];
  void parts.signIn.merroConnectDialog(undefined, { sendAfter: "A/a.deedmap" });
  await button("Merro").click();
  await expect.poll(() => toasts).toEqual(["(reloaded)"]);
  expect([calls, host.settings.get("sendAfter", "")]).toEqual([["connect", "b"], "A/a.deedmap"]);
});

test("a device that no account has is added in the browser, and signs in once its owner is back", async () => {
  const { toasts } = madeUpConsole({}, DEVICE);
  Object.assign(desktopBridge()!, {
    async addDevice() {
      calls.push("browser");
      return { number: "482 913" };
    },
  });
  answers = [...Array(4).fill({ state: "signed-out" }), { state: "ready" }];
  await button("Sign In").click();
  await expect.element(page.getByText("482 913")).toBeVisible();
  window.dispatchEvent(new Event("focus")); // too soon
  await expect.poll(() => calls).toEqual(["connect", "browser", "connect"]);
  await button("Sign In").click();
  await expect.poll(() => calls.slice(3)).toEqual(["connect", "browser"]);
  await expect.element(page.getByText("482 913")).toBeVisible();
  window.dispatchEvent(new Event("focus")); // to compare the number
  await expect.poll(() => calls.slice(5)).toEqual(["connect"]);
  await expect.element(page.getByText("482 913")).toBeVisible();
  window.dispatchEvent(new Event("focus"));
  await expect.poll(() => toasts).toEqual(["(reloaded)"]);
  expect(calls.slice(6)).toEqual(["connect"]);
});

test("a map that can't be saved keeps the page where it is", async () => {
  const { parts, host, map, toasts } = madeUpConsole({}, DEVICE);
  map.unsaved = true;
  answers = [{ state: "ready" }];
  await parts.signIn.merroConnectDialog(undefined, { sendAfter: "A/a.deedmap" });
  expect(toasts).toEqual(["Your last change isn't saved yet. Try again in a moment."]);
  expect([calls, host.settings.get("sendAfter", "")]).toEqual([["connect", "leave"], ""]);
  await expect.element(button("Sign In")).toBeVisible();
});
