interface Stream {
  reader: ReadableStreamDefaultReader<Uint8Array>;
  decoder: TextDecoder;
  abort: AbortController;
}

/** Answers that go on for as long as the agent works, read part by part under a number of their own. */
export function createStreams() {
  const open = new Map<string, Stream>();
  let last = 0;

  function cancel(id: string): void {
    open.get(id)?.abort.abort();
    open.delete(id);
  }

  return {
    open(answer: Response, abort: AbortController): string {
      const id = `s${++last}`;
      open.set(id, { reader: answer.body!.getReader(), decoder: new TextDecoder(), abort });
      return id;
    },
    /** The next part. Rejects when the line broke before the answer's end: a cut reply mustn't pass for a whole one. */
    async read(id: string): Promise<{ text?: string; done?: boolean }> {
      const stream = open.get(id);
      if (!stream) return { done: true };
      try {
        for (;;) {
          const { done, value } = await stream.reader.read();
          const text = done ? stream.decoder.decode() : stream.decoder.decode(value, { stream: true });
          if (done) open.delete(id);
          if (done || text) return done ? (text ? { text, done } : { done }) : { text };
        }
      } catch (error) {
        const wasStopped = !open.delete(id);
        if (wasStopped) return { done: true };
        throw error;
      }
    },
    cancel,
    cancelAll() {
      for (const id of [...open.keys()]) cancel(id);
    },
  };
}
