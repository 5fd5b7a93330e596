import { h, messageOf, recordOf } from "../../../base";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { TaskStrip } from "./parts";

/** The menus' tasks that a conversation can be on. */
const MENU_TASK_WORDS = new Map([
  ["registries.learn", "Learn a Registry"],
  ["registries.blind", "Blind Test a Registry"],
  ["sheet.calibrate", "Scale & Orientation"],
]);

type Host = Pick<ConsoleHost, "chat" | "storage" | "toast">;

/** The task that the conversation is on, above the chat. The server keeps it, and ends it with its work. */
export function createTaskStrip({ chat, storage, toast }: Host, later: Later<"asking" | "store">): TaskStrip {
  const words = h("span");
  const end = h("button", {
    type: "button",
    class: "btn small",
    text: "End Task",
    title: "End this task. The conversation stays.",
  });
  const strip = h("div", { class: "chat-strip chat-task" }, words, end);
  let newest = 0;
  let taskFor: string | null = null;
  let where: object = {};

  async function showMenuTask(): Promise<void> {
    const { asking, store } = later();
    const mine = ++newest;
    const conversation = store.taskWhere();
    if (!asking.agentAnswers()) {
      strip.remove();
      return; // the next drawing of the chat looks again
    }
    taskFor = store.chatAt;
    let task: unknown;
    try {
      task = recordOf(await storage.apiJSON(`chat/task?${queryOf(conversation)}`)).task;
    } catch {
      return; // nothing changes while the server can't be reached
    }
    if (mine !== newest) return;
    const name = MENU_TASK_WORDS.get(String(task));
    if (!name) {
      strip.remove();
      return;
    }
    where = conversation;
    words.textContent = `Task: ${name}`;
    words.title = name; // a low window cuts it
    end.disabled = false;
    if (!strip.isConnected) chat.strips.prepend(strip);
  }

  end.addEventListener("click", async () => {
    end.disabled = true;
    try {
      await storage.apiJSON("chat/task", { method: "POST", json: { ...where, task: null } });
    } catch (error) {
      toast(`Couldn't end the task: ${messageOf(error)}`, true);
    }
    end.disabled = false;
    void showMenuTask();
  });

  return {
    showMenuTask,
    get taskFor() {
      return taskFor;
    },
  };
}

const queryOf = ({ map, conversation }: { map: string; conversation?: string }): string =>
  `map=${encodeURIComponent(map)}${conversation ? `&conversation=${encodeURIComponent(conversation)}` : ""}`;
