/** Starts the worker that turns speech into text. A copy without a server beside it has no model to read with. */
export const startSpeechReader = (): Worker =>
  new Worker(new URL("./speech-worker.ts", import.meta.url), { type: "module", name: "speech-worker" });
