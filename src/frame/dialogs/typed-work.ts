/**
 * What is typed into a form marked `data-work` is somebody's work: no slip of the hand throws it away, and whoever leaves
 * is asked first. `data-work="line"` is one line, quickly typed again: only the slip is held off.
 */
export interface TypedWork {
  /** Something was typed or chosen, and its form still stands there. */
  readonly isThere: boolean;
  readonly isLong: boolean;
}

/** Longer than a name: a reason or a note, which isn't quickly typed again. */
export const isLong = (text: string): boolean => text.length > 60;

export function watchTypedWork(box: HTMLElement): TypedWork {
  let form: HTMLElement | null = null;
  box.addEventListener("input", ({ target }) => {
    form = (target as Element).closest<HTMLElement>("[data-work]") ?? form;
  });
  return {
    get isThere() {
      return !!form?.isConnected;
    },
    get isLong() {
      return !!form?.isConnected && form.dataset.work !== "line";
    },
  };
}
