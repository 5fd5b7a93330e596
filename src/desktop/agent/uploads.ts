/** A line that takes no piece for so long, or answers nothing after the last, is dead. */
const STILL_MS = 600_000;

interface Upload {
  pieces: WritableStreamDefaultWriter<Uint8Array>;
  abort: AbortController;
  timer?: ReturnType<typeof setTimeout>;
}

/** Files that the page hands over piece by piece. Each piece is taken once the line has room, so that none pile up here. */
export function createUploads() {
  const open = new Map<string, Upload>();

  function end(id: string): void {
    const upload = open.get(id);
    clearTimeout(upload?.timer);
    upload?.pieces.abort().catch(() => {}); // a piece that still waits goes nowhere
    open.delete(id);
  }

  function watch(id: string): void {
    const upload = open.get(id);
    if (!upload) return;
    clearTimeout(upload.timer);
    upload.timer = setTimeout(() => cancel(id), STILL_MS);
  }

  function cancel(id: string): void {
    open.get(id)?.abort.abort();
    end(id);
  }

  return {
    /** What arrives under this id, for the request that sends it on, and what calls that off. */
    open(id: string): { body: ReadableStream<Uint8Array>; abort: AbortController } {
      const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>();
      const abort = new AbortController();
      open.set(id, { pieces: writable.getWriter(), abort });
      watch(id);
      return { body: readable, abort };
    },
    /** The next piece, or the file's end. False once nobody wants more. */
    async take(id: string, piece: Uint8Array | null): Promise<boolean> {
      const pieces = open.get(id)?.pieces;
      if (!pieces) return false;
      try {
        await (piece ? pieces.write(piece) : pieces.close());
        watch(id);
        return true;
      } catch {
        return false;
      }
    },
    end,
    cancel,
    cancelAll() {
      for (const id of [...open.keys()]) cancel(id);
    },
  };
}
