/** For host pages and the console, on the window: empty until its code has been fetched. Our own code has it from `loadDescDraw`. */
export const DescDraw: object = {};

/** What reads deeds' metes and bounds, call by call, and draws them. Rejects where its code can't be fetched. Called again, it tries again. */
export async function loadDescDraw(): Promise<typeof import("./reader")> {
  const whole = await import("./reader");
  return "solve" in DescDraw ? (DescDraw as typeof whole) : Object.assign(DescDraw, whole);
}
