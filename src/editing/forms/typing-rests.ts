/** Nobody waits for what is shown this long after a letter, and hardly anybody types on before it. */
const REST_MS = 300;

/**
 * Does the work once nobody has asked for it again for a moment: what takes long then holds up no letter, and no save.
 * Tab doesn't wait: the work may show the very box that it goes to. Nothing comes any more where the form has closed.
 */
export function onceTypingRests(form: HTMLElement, work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function ask(): void {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (!form.isConnected) return;
      if (form.inert)
        ask(); // it is being saved
      else now();
    }, REST_MS);
  }
  function now(): void {
    clearTimeout(timer);
    timer = undefined;
    work();
  }

  form.addEventListener("keydown", ({ key }) => {
    if (key === "Tab" && timer !== undefined) now();
  });
  return ask;
}
