import type { BrowserSession } from "../../src/agent/types";
import { now } from "./beats";

/** What the owner's hands sent to a browser. */
type Sent = { id: string; kind: string } & Record<string, unknown>;

/** The agent's browsers on its server. Each shows a made-up registry's search page, and on it what was done there. */
export class Browsers {
  readonly all = new Map<string, BrowserSession>();
  readonly sent: Sent[] = [];
  /** Each browser's remote screen, as RFB clients talked to it. */
  readonly screens = new Map<string, { keys: number[]; presses: number; views: number; hangUp(): void }>();
  /** While it is a number, no screen answers: how many clients were sent away. */
  sentAway: number | null = null;
  private readonly typed = new Map<string, string>();
  private readonly sizes = new Map<string, [number, number]>();
  private readonly waiting = new Set<() => void>();
  private seq = 0;

  /** A browser that is there from now on; more of an id's fields change it. */
  set(id: string, fields: Partial<BrowserSession>): BrowserSession {
    const before = this.all.get(id) ?? { id, state: "working", url: "https://records.ashmere.example/search" };
    const browser = { ...before, ...fields, frame_at: now() };
    this.all.set(id, browser);
    this.seq++;
    for (const wake of this.waiting) wake();
    return browser;
  }

  open(url: string, fields: Partial<BrowserSession> = {}): BrowserSession {
    const state = { state: "yours", yours: true, owner: true };
    return this.set(`b${this.all.size + 1}`, {
      ...state,
      url,
      site: new URL(`https://${url.replace(/^\w+:\/\//, "")}`).hostname,
      say: "Your own tab",
      ...fields,
    });
  }

  input(sent: Sent): BrowserSession | null {
    const browser = this.all.get(sent.id);
    if (!browser) return null;
    this.sent.push(sent);
    const { id, kind } = sent;
    if (kind === "type") this.typed.set(id, (this.typed.get(id) ?? "") + sent.text);
    if (kind === "resize") this.sizes.set(id, [Number(sent.w), Number(sent.h)]);
    if (kind === "copy") return this.set(id, { copied_at: now() + this.seq });
    if (kind === "choose") return this.set(id, { select: null });
    if (kind === "go") return this.set(id, { url: `https://${sent.text}` });
    return this.set(id, {});
  }

  copied = (id: string): string => this.typed.get(id) ?? "";

  /** The next change, or a while without one. */
  async change(after: number, ms: number): Promise<number> {
    if (this.seq <= after) {
      let wake = () => {};
      const changed = new Promise<void>((done) => {
        wake = done;
        setTimeout(done, ms);
      });
      this.waiting.add(wake);
      await changed;
      this.waiting.delete(wake);
    }
    return this.seq;
  }

  picture(id: string): string {
    const [w, h] = this.sizes.get(id) ?? [1280, 800];
    const typed = (this.typed.get(id) ?? "").replace(/[<&]/g, "");
    return `<svg xmlns="http://www.w3.org/2000/svg" width="${w}" height="${h}" font-family="sans-serif"><rect width="100%" height="100%" fill="#fff"/><rect width="100%" height="64" fill="#25513b"/><text x="32" y="42" font-size="24" fill="#fff">Ashmere County Registry of Deeds</text><text x="32" y="120" font-size="18">Search the land records</text><text x="32" y="166" font-size="14">Book or name</text><rect x="32" y="176" width="320" height="36" fill="#fff" stroke="#777"/><text x="42" y="200" font-size="16">${typed}</text><rect x="32" y="232" width="110" height="36" rx="4" fill="#25513b"/><text x="60" y="256" font-size="15" fill="#fff">Search</text></svg>`;
  }
}
