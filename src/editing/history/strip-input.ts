interface StripInput {
  /** Every card, in the order drawn. */
  stops(): HTMLElement[];
  choose(stop: HTMLElement): void;
  moveTo(stop: HTMLElement): void;
}

const DRAG_START = 5;

/** The wheel, the pointer and the keys on the strip. */
export function takeInput(track: HTMLElement, { stops, choose, moveTo }: StripInput): void {
  let dragged = false;

  track.addEventListener("wheel", (event) => {
    if (event.ctrlKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
    event.preventDefault();
    track.scrollLeft += event.deltaY;
  });

  track.addEventListener("pointerdown", (press) => {
    if (press.button !== 0) return;
    const ended = new AbortController();
    const { signal } = ended;
    let at = press.clientX;
    let isDragging = false;
    const follow = ({ pointerId, clientX }: PointerEvent) => {
      if (!isDragging && Math.abs(clientX - press.clientX) < DRAG_START) return;
      if (!isDragging) {
        isDragging = dragged = true;
        track.setPointerCapture(pointerId);
        track.classList.add("grabbing");
      }
      // Step by step: older versions may come in on the left meanwhile.
      track.scrollLeft -= clientX - at;
      at = clientX;
    };
    const end = () => {
      ended.abort();
      track.classList.remove("grabbing");
      setTimeout(() => {
        dragged = false; // the click that ends a drag comes before this
      });
    };
    track.addEventListener("pointermove", follow, { signal });
    for (const type of ["pointerup", "pointercancel", "lostpointercapture"] as const)
      track.ownerDocument.addEventListener(type, end, { signal });
  });

  track.addEventListener(
    "click",
    (event) => {
      const stop = (event.target as Element).closest<HTMLElement>("[role=option]");
      if (dragged) event.stopPropagation();
      else if (stop) choose(stop);
    },
    true,
  );

  track.addEventListener("keydown", (event) => {
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    const all = stops();
    const at = all.indexOf(track.ownerDocument.activeElement as HTMLElement);
    const focused = all[at];
    if ((event.key === "Enter" || event.key === " ") && focused) {
      event.preventDefault();
      choose(focused);
      return;
    }
    const last = all.length - 1;
    const places = new Map([
      ["ArrowRight", at < 0 ? last : Math.min(at + 1, last)],
      ["ArrowLeft", at < 0 ? last : Math.max(at - 1, 0)],
      ["Home", 0],
      ["End", last],
    ]);
    const place = places.get(event.key);
    if (place === undefined) return;
    event.preventDefault();
    if (all[place]) moveTo(all[place]);
  });
}
