import { FORMAT, MAJOR, OUTSIDE } from "./manifest";
import type { members, slow } from "./whole";

type Slow = typeof slow;

/**
 * The project file that carries a whole job between devices, and the finished export that goes to a client. Its code comes
 * after the page: these fetch it. What answers at once is had from `loadCorvaneProject`; host pages find it here too by then.
 */
export const CorvaneProject = {
  FORMAT,
  MAJOR,
  OUTSIDE,
  pack: async (...given: Parameters<Slow["pack"]>) => (await loadCorvaneProject()).pack(...given),
  packFile: async (...given: Parameters<Slow["packFile"]>) => (await loadCorvaneProject()).packFile(...given),
  inspectAsync: async (...given: Parameters<Slow["inspectAsync"]>) =>
    (await loadCorvaneProject()).inspectAsync(...given),
  inspectFile: async (...given: Parameters<Slow["inspectFile"]>) => (await loadCorvaneProject()).inspectFile(...given),
  unpack: async (...given: Parameters<Slow["unpack"]>) => (await loadCorvaneProject()).unpack(...given),
  zipEach: async (...given: Parameters<Slow["zipEach"]>) => (await loadCorvaneProject()).zipEach(...given),
  entryData: async (...given: Parameters<Slow["entryData"]>) => (await loadCorvaneProject()).entryData(...given),
  sha256: async (...given: Parameters<Slow["sha256"]>) => (await loadCorvaneProject()).sha256(...given),
};

/** Rejects where the code can't be fetched. Called again, it tries again. */
export async function loadCorvaneProject(): Promise<Slow & typeof members> {
  const { members, slow } = await import("./whole");
  Object.assign(CorvaneProject, members);
  return { ...members, ...slow };
}
