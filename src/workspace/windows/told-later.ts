import { atRest } from "../../base";
import type { ChainGraph } from "../../chain/types";
import type { TitleFlowWindow } from "../../views/types";

type Member = (...args: unknown[]) => unknown;

/** What Title Flow may be told without being asked for anything. */
const WAITS = new Set<unknown>(["setChain", "select", "highlightNode", "highlightBranch"]);

/**
 * Title Flow for whoever tells it of chains. A large one takes longer to read than a page may stand still, so what the
 * window is told waits until it has read it in short turns, or until somebody asks the window for anything. While the page
 * starts, an open window reads at once, and a closed one not before the page shows what it was opened for.
 */
export function toldLater(flow: TitleFlowWindow, el: HTMLElement): TitleFlowWindow {
  let told: { name: unknown; tell(): unknown }[] = [];
  let next: ChainGraph | null = null;
  let isStarting = true;

  function hear(): void {
    const all = told;
    told = [];
    next = null;
    for (const { tell } of all) tell();
  }

  async function readNext(): Promise<void> {
    const graph = next;
    if (!graph || isStarting) return;
    await flow.readAhead(graph);
    if (graph === next) hear();
  }

  function wait(name: unknown, member: Member, args: unknown[]): void {
    const one = { name, tell: () => member(...args) };
    // A later chain takes the place of one that nobody saw, before what was said of that one.
    const at = name === "setChain" ? told.findIndex((earlier) => earlier.name === name) : -1;
    if (at < 0) told.push(one);
    else told[at] = one;
    if (name !== "setChain") return;
    next = args[2] as ChainGraph;
    void readNext();
  }

  void atRest().then(() => {
    isStarting = false;
    void readNext();
  });

  return new Proxy(flow, {
    get(_, name) {
      const member: unknown = Reflect.get(flow, name);
      const isNext = name === "setChain" && (!isStarting || el.closest("[hidden]"));
      if (isNext || (told.length > 0 && WAITS.has(name))) {
        return (...args: unknown[]) => wait(name, member as Member, args);
      }
      if (told.length === 0) return member;
      hear();
      return Reflect.get(flow, name);
    },
  });
}
