/** Starts the worker that turns speech into text. A copy without a server beside it has no model to read with. */
export const startSpeechReader = undefined as (() => Worker) | undefined;
