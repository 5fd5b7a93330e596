const ANSWERS_WITHIN_MS = 500;

/** The owner may have the same chat open in another tab, which has a message on its way, or still asks its owner something. */
const channel = () => new BroadcastChannel("corvane.errands");

/** Answers the other tabs. */
export function tellOtherPages(isCarried: (id: string) => boolean): void {
  const line = channel();
  line.addEventListener("message", ({ data }) => {
    if (typeof data.asksFor === "string" && isCarried(data.asksFor)) line.postMessage({ carries: data.asksFor });
  });
}

/** False also for a tab that was closed, or crashed. */
export function isCarriedElsewhere(id: string): Promise<boolean> {
  const line = channel();
  return new Promise<boolean>((answer) => {
    line.addEventListener("message", ({ data }) => data.carries === id && answer(true));
    setTimeout(() => answer(false), ANSWERS_WITHIN_MS);
    line.postMessage({ asksFor: id });
  }).finally(() => line.close());
}
