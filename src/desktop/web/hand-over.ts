import type { BrowserWindow, Dialog, MessageBoxOptions, Session } from "electron";
import { listOf, recordOf } from "../../base";
import type { Refusal, ShellAnswer, ShellRequest } from "../../base/types";
import { isDone } from "../tried";
import { webUrl } from "./addresses";
import { fromHand, siteCookie, toHand } from "./cookies";
import { remoteBrowserId } from "./ids";
import { MAX_HAND } from "./limits";
import { parsedText, said } from "./said";
import type { Tab } from "./types";

export interface HandOverDeps {
  dialog: Pick<Dialog, "showMessageBox">;
  mainWindow(): BrowserWindow | null;
  session(): Session;
  ready(): boolean;
  request(request: ShellRequest): Promise<ShellAnswer>;
  open(address: string, options: { link: string; record: boolean }): Promise<{ id?: string } & Refusal>;
}

const NOT_MERROS = { error: "refused", say: "That tab isn't one of Merro's browsers." };
const SIGNED_OUT = { error: "signed-out", say: "Sign in to use Merro." };

/** Gives the page a tab shows, and that site's own cookies, to one of the agent's browsers, if the owner agrees. */
export async function handOver(tab: Tab | undefined, browser: string, deps: HandOverDeps) {
  if (!tab) return { error: "gone", say: "That tab is closed." };
  const id = remoteBrowserId(browser);
  if (!id) return NOT_MERROS;
  const url = tab.wc.getURL();
  const page = webUrl(url);
  if (!page) return { error: "refused", say: "Go to the site's page first." };

  // What the owner is asked about is what goes, wherever the tab is by then.
  const cookies = await cookiesOf(page, deps.session());
  if (!(await agrees(page.hostname, tab, deps))) return { cancelled: true };

  const answer = await ask(deps, "api/browser/handover", { id, url, cookies });
  if (answer.error) return answer;
  if (answer.status !== 200) return refusalOf(answer, {}, "Merro's browser didn't take it.");
  return { ok: true, view: parsedText(answer), sent: cookies.length };
}

async function cookiesOf(page: URL, { cookies }: Session) {
  const sent = await cookies.get({ url: page.href });
  const own = sent.filter(({ domain = "", hostOnly }) => siteCookie(domain, page.hostname, hostOnly === true));
  return own.flatMap((cookie) => toHand(cookie) ?? []).slice(0, MAX_HAND);
}

async function agrees(host: string, tab: Tab, { dialog, mainWindow }: HandOverDeps): Promise<boolean> {
  const box: MessageBoxOptions = {
    type: "question",
    title: "Hand to Merro",
    message: `Hand ${host} to Merro?`,
    detail:
      "Merro's browser takes your sign-in for this site from here, so it carries on where you are now. Nothing from any other site goes with it.",
    buttons: ["Hand to Merro", "Cancel"],
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  };
  const owner = tab.host && !tab.host.isDestroyed() ? tab.host : mainWindow();
  const { response } = await (owner ? dialog.showMessageBox(owner, box) : dialog.showMessageBox(box));
  return response === 0;
}

/** Opens the page that one of the agent's browsers shows in a tab of the owner's, signed in as the agent is. */
export async function takeOver(browser: string, { record }: { record?: boolean }, deps: HandOverDeps) {
  if (!deps.ready()) return SIGNED_OUT;
  const id = remoteBrowserId(browser);
  if (!id) return NOT_MERROS;

  const answer = await ask(deps, "api/browser/takeover", { id });
  if (answer.error) return answer;
  if (answer.status !== 200) return refusalOf(answer, { 404: "gone" }, "Merro's browser didn't answer.");
  const { url, cookies } = recordOf(parsedText(answer));
  const page = webUrl(url);
  if (!page) return { error: "refused", say: "Merro's browser isn't on a website's page yet." };
  // The owner left the agent meanwhile, and with it what this browser keeps.
  if (!deps.ready()) return { ...SIGNED_OUT, cookies: 0 };

  let set = 0;
  for (const given of listOf(cookies).slice(0, MAX_HAND)) {
    const cookie = fromHand(given, page);
    if (!cookie || !(await isDone(deps.session().cookies.set(cookie)))) continue;
    set++;
    if (deps.ready()) continue;
    // Set while everything was being cleared, it may have stayed.
    await deps
      .session()
      .cookies.remove(cookie.url, cookie.name ?? "")
      .catch(() => {}); // it went with the rest
    return { ...SIGNED_OUT, cookies: 0 };
  }
  return { ...(await deps.open(page.href, { link: id, record: record !== false })), cookies: set };
}

/** The answer, or the link's own refusal of the request. */
async function ask({ request }: HandOverDeps, path: string, body: object): Promise<ShellAnswer> {
  const answer = await request({ method: "POST", path, json: JSON.stringify(body) }).catch(() => null);
  if (answer && !answer.error) return answer;
  const say = answer?.say || "Merro's server didn't answer. Try again in a moment.";
  return { error: answer?.error || "lost", say };
}

const refusalOf = (answer: ShellAnswer, codes: Record<number, string>, say: string): Refusal => ({
  error: { 409: "merro", ...codes }[answer.status ?? 0] ?? "refused",
  say: said(answer) || say,
});
