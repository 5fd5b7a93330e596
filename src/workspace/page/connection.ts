import { h } from "../../base";
import type { Workspace } from "../types";

type Needs = Pick<Workspace, "connection" | "commands" | "agentCopy" | "mode" | "console">;

/** What the store says of its server while the page is open: a sign-in that ran out, and a page that has grown too old. */
export function watchConnection({ connection, commands, agentCopy, mode, console: agent }: Needs): void {
  let bar: HTMLElement | null = null;

  addEventListener("corvane:signedout", () => {
    if (bar?.isConnected) return;
    if (connection.viaShell) {
      void agentCopy.drop(); // whose sign-in ran out may not be the one who comes next
      bar = barOf("Sign in to use Merro.", () => {
        bar?.remove();
        commands.run("merro.signIn");
      });
    } else {
      const words =
        "Your sign-in to Corvane has run out. Sign in again, and you're back where you were: nothing is lost.";
      bar = barOf(words, () => location.reload());
    }
    document.body.append(bar);
  });
  addEventListener("corvane:signedin", () => bar?.remove());

  addEventListener("corvane:apilevel", (event) => {
    if ((event as CustomEvent<{ kind: string }>).detail.kind !== "old") return;
    mode.set(false, true);
    agent?.merroTooOld();
  });
}

const barOf = (words: string, signIn: () => void): HTMLElement =>
  h(
    "div",
    { class: "signed-out", role: "alert" },
    h("span", { text: words }),
    h("button", { type: "button", class: "btn primary", text: "Sign In", onclick: signIn }),
  );
