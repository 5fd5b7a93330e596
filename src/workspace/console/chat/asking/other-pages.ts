import { forget, keep, kept } from "../../../../base";

/** The owner may have the same chat open in another tab, which has a message on its way, or still asks its owner something. */
const nameOf = (id: string): string => `corvane.errand.${id}`;

type LetGo = () => void;

/**
 * Null where another tab has this message. Else it is this tab's until the call that this gives, or until the tab is
 * closed, or crashes: the browser knows that, however busy the tabs are.
 */
export function carry(id: string): Promise<LetGo | null> {
  const locks: LockManager | undefined = globalThis.navigator?.locks;
  if (!locks) return carryByNote(id);
  return new Promise((answer) => {
    const hold = (lock: Lock | null) =>
      new Promise<void>((letGo) => {
        answer(lock && letGo);
        if (!lock) letGo();
      });
    locks.request(nameOf(id), { ifAvailable: true }, hold).catch(() => answer(() => {})); // a browser that keeps nothing
  });
}

const ANSWERS_WITHIN_MS = 10_000;

/**
 * A page that came over plain http has no locks: it leaves a note for as long as it has a message. One that crashed left
 * its note behind, so whoever finds one asks.
 */
async function carryByNote(id: string): Promise<LetGo | null> {
  const note = nameOf(id);
  const line = new BroadcastChannel(note);
  const isTheirs = new Promise<boolean>((answer) => {
    line.addEventListener("message", ({ data }) => (data === "whose?" ? line.postMessage("mine") : answer(true)));
    line.postMessage("whose?");
    setTimeout(() => answer(false), kept(note, false) ? ANSWERS_WITHIN_MS : 0);
  });
  if (await isTheirs) {
    line.close();
    return null;
  }
  keep(note, true);
  const letGo = () => {
    forget(note);
    line.close();
    removeEventListener("pagehide", letGo);
  };
  addEventListener("pagehide", letGo);
  return letGo;
}
