import { pause } from "../../base";
import type { ApiError } from "../../store/types";
import { createBlocks } from "./blocks";
import type { Core } from "./core";
import { isLive } from "./sessions";
import type { BrowserSession } from "./types";

const AGAIN_MS = 1500;
/** An answer that brought nothing isn't asked for again at once, or an empty one would be asked for without end. */
const EMPTY_MS = 400;

interface Stream {
  id: string;
  abort: AbortController;
}

/** The picture of the browser in front: streamed while it is live, and its last one once it is finished. */
export function createPicture(core: Core, layOut: () => void) {
  const { deps, state, ui } = core;
  let stream: Stream | null = null;
  let last = "";

  function show(src: unknown, id: string): void {
    // A picture is all that may come this way.
    if (typeof src !== "string" || !src.startsWith("data:image/")) return;
    if (id !== state.cur || src === state.shown) return;
    state.shown = src;
    ui.img.src = src;
  }
  ui.img.addEventListener("load", () => {
    if (ui.area.hidden) core.render();
    layOut();
  });

  function stop(): void {
    stream?.abort.abort();
    stream = null;
  }

  function start(id: string): void {
    if (stream?.id === id) return;
    stop();
    const mine = { id, abort: new AbortController() };
    stream = mine;
    void follow(mine).finally(() => {
      if (stream === mine) stream = null;
    });
  }

  async function follow(mine: Stream): Promise<void> {
    const isMine = () => stream === mine && core.isShowing();
    let after = 0;
    while (isMine()) {
      try {
        const before = after;
        const brought = await read(mine, after, (seq) => (after = seq));
        const browser = state.list.find(({ id }) => id === mine.id);
        if (!isMine() || !isLive(browser)) return;
        if (!brought && before === after) await pause(EMPTY_MS);
      } catch (error) {
        const { status, update } = error as ApiError;
        if (mine.abort.signal.aborted || status === 404 || status === 426 || update) return;
        await pause(AGAIN_MS);
      }
    }
  }

  /** One answer to its end; whether it held anything. */
  async function read({ id, abort }: Stream, after: number, seen: (seq: number) => void): Promise<boolean> {
    const { signal } = abort;
    const answer = await deps.api(`browser/live?id=${encodeURIComponent(id)}&after=${after}`, { signal });
    const reader = answer.body?.getReader();
    if (!reader) throw new Error("The picture came without a body.");
    const decoder = new TextDecoder();
    const blocksIn = createBlocks();
    let brought = false;
    for (;;) {
      const { done, value } = await reader.read();
      if (signal.aborted) return true;
      if (done) return brought;
      for (const { view, img, seq } of blocksIn(decoder.decode(value, { stream: true }))) {
        brought = true;
        if ((view as BrowserSession | undefined)?.id === id) core.update(view as BrowserSession);
        if (!img) continue;
        if (typeof seq === "number") seen(seq);
        show(img, id);
      }
    }
  }

  /** Of a finished browser. The next look tries again where it failed. */
  async function lastOf({ id, frame_at }: BrowserSession): Promise<void> {
    const key = `${id} ${frame_at}`;
    if (!frame_at || (last === key && state.shown)) return;
    try {
      const answer = await deps.api(`browser/frame?id=${encodeURIComponent(id)}`);
      const src = await dataUrl(await answer.blob());
      last = key;
      show(src, id);
    } catch {}
  }

  return {
    start,
    stop,
    lastOf,
    get live() {
      return stream?.id ?? "";
    },
  };
}

function dataUrl(blob: Blob): Promise<string> {
  return new Promise((done, failed) => {
    const reader = new FileReader();
    reader.onload = () => done(String(reader.result));
    reader.onerror = () => failed(reader.error);
    reader.readAsDataURL(blob);
  });
}
