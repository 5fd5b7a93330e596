import type { ApiError } from "../../store/types";

const AGAIN_MS = 2000;

/** Asks again by itself while the server can't be reached, as its words promise; each failure is told. */
export async function untilReached<T>(
  ask: () => Promise<T>,
  tell: (error: unknown) => void,
  isWanted: () => boolean,
): Promise<T> {
  for (;;) {
    try {
      return await ask();
    } catch (error) {
      if (!(error as ApiError).offline || !isWanted()) throw error;
      tell(error);
    }
    await new Promise((resolve) => setTimeout(resolve, AGAIN_MS));
  }
}
