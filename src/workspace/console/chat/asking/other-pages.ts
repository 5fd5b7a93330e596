/** The owner may have the same chat open in another tab, which has a message on its way, or still asks its owner something. */
const nameOf = (id: string): string => `corvane.errand.${id}`;

type LetGo = () => void;

/**
 * Null where another tab has this message. Else it is this tab's until the call that this gives, or until the tab is
 * closed, or crashes: the browser knows that, however busy the tabs are.
 */
export function carry(id: string): Promise<LetGo | null> {
  const locks: LockManager | undefined = globalThis.navigator?.locks;
  if (!locks) return carryByWord(id);
  return new Promise((answer) => {
    const hold = (lock: Lock | null) =>
      new Promise<void>((letGo) => {
        answer(lock && letGo);
        if (!lock) letGo();
      });
    locks.request(nameOf(id), { ifAvailable: true }, hold).catch(() => answer(() => {})); // a browser that keeps nothing
  });
}

const ANSWERS_WITHIN_MS = 2000;

/** A page that came over plain http has no locks: the tabs ask each other. */
async function carryByWord(id: string): Promise<LetGo | null> {
  const line = new BroadcastChannel(nameOf(id));
  const isTheirs = await new Promise<boolean>((answer) => {
    line.addEventListener("message", ({ data }) => (data === "whose?" ? line.postMessage("mine") : answer(true)));
    line.postMessage("whose?");
    setTimeout(() => answer(false), ANSWERS_WITHIN_MS);
  });
  if (isTheirs) line.close();
  return isTheirs ? null : () => line.close();
}
