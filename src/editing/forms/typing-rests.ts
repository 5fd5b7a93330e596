/** Nobody waits for what is shown this long after a letter, and hardly anybody types on before it. */
const REST_MS = 300;

/**
 * Does the work once nobody has asked for it again for a moment: what takes long then holds up no letter, and no save.
 * It doesn't come any more where the form has closed.
 */
export function onceTypingRests(form: HTMLElement, work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return function ask() {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (!form.isConnected) return;
      if (form.inert)
        ask(); // it is being saved
      else work();
    }, REST_MS);
  };
}
