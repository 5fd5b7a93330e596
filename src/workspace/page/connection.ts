import { h } from "../../base";
import { CorvaneRealms } from "../../frame";
import { SIGNED_OUT } from "../../store";
import type { Workspace } from "../types";

type Needs = Pick<Workspace, "connection" | "commands" | "agentCopy" | "mode" | "console" | "toast">;

const READ_LONG_MS = 12_000;

/** What the store says of its server while the page is open: a sign-in that ran out, and a page that has grown too old. */
export function watchConnection(needs: Needs): void {
  const { connection, commands, agentCopy, mode, console: agent } = needs;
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
      const mine = barOf(SIGNED_OUT, () => void signInAgain(needs, mine));
      bar = mine;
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

/** The page is loaded again to sign in, unless something in it would be lost. */
async function signInAgain({ connection, toast }: Needs, bar: HTMLElement): Promise<void> {
  if (!holdsWork()) location.reload();
  else if (connection.siteAsks) {
    open(location.href);
    toast("Sign in in the tab that has just opened, then go on here: what you typed stays.", false, READ_LONG_MS);
  } else {
    bar.hidden = true; // one question at a time
    await connection.signInHere();
    bar.hidden = false;
  }
}

/** A dialog stands open, or somebody would ask before the page goes. */
const holdsWork = (): boolean =>
  !!CorvaneRealms.query(".dlg-back") || !dispatchEvent(new Event("beforeunload", { cancelable: true }));

const barOf = (words: string, signIn: () => void): HTMLElement =>
  h(
    "div",
    { class: "signed-out", role: "alert" },
    h("span", { text: words }),
    h("button", { type: "button", class: "btn primary", text: "Sign In", onclick: signIn }),
  );
