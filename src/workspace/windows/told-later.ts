import { atRest } from "../../base";
import type { TitleFlowWindow } from "../../views/types";

const WAITS = new Set<unknown>(["setChain", "select", "empty"]);

/**
 * Title Flow for whoever tells it of chains. While the page starts, a closed window reads none: what it is told waits
 * until the page shows what it was opened for, or until somebody asks the window for anything.
 */
export function toldLater(flow: TitleFlowWindow, el: HTMLElement): TitleFlowWindow {
  let told: (() => void)[] = [];
  let isStarting = true;
  function hear(): void {
    const all = told;
    told = [];
    for (const tell of all) tell();
  }
  void atRest().then(() => {
    isStarting = false;
    hear();
  });
  return new Proxy(flow, {
    get(_, name) {
      const member: unknown = Reflect.get(flow, name);
      if (isStarting && WAITS.has(name) && el.closest("[hidden]"))
        return (...args: unknown[]) => void told.push(() => Reflect.apply(member as () => void, flow, args));
      if (!told.length) return member;
      hear();
      return Reflect.get(flow, name);
    },
  });
}
