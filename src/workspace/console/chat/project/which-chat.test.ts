import { expect, test } from "vitest";
import { type Outcome, type Situation, whichChat } from "./which-chat";

/** Project B has been opened beside A's chat, which has words; B's own chat has none. */
const OPENED: Situation = {
  nowOpen: "B",
  chatAt: "A",
  held: "",
  why: undefined,
  carry: false,
  apart: false,
  busy: false,
  jobsOwn: false,
  first: false,
  hasWords: true,
  theirsHasWords: false,
  recent: true,
};
const none = { chatAt: "" };

test.each<[string, Partial<Situation>, Outcome]>([
  ["the same project read again", { nowOpen: "A", carry: true }, "same"],
  ["another project by hand", {}, "gives way"],
  ["one opened from a reply", { carry: true }, "goes along"],
  ["one opened from a reply that has a chat", { carry: true, theirsHasWords: true }, "gives way"],
  ["one opened while a reply streams", { busy: true }, "stays"],
  ["that one again", { held: "B" }, "waits"],
  ["yet another one", { held: "C" }, "gives way"],
  ["its chat asked for", { held: "B", why: "show" }, "gives way"],
  ["the reply's end", { held: "B", why: "end" }, "stays"],
  ["the job's own project, whatever it holds", { jobsOwn: true, theirsHasWords: true, busy: true }, "goes along"],
  ["a chat begun with no project, just now", none, "goes along"],
  ["that one, when the owner went to another project's job", { ...none, apart: true }, "gives way"],
  ["a chat begun with no project, long ago", { ...none, recent: false }, "gives way"],
  ["an empty chat", { ...none, hasWords: false }, "gives way"],
  ["the browser's first project", { first: true, recent: false }, "goes along"],
  ["no project any more", { nowOpen: "" }, "gives way"],
])("%s", (_, situation, outcome) => {
  expect(whichChat({ ...OPENED, ...situation })).toBe(outcome);
});
