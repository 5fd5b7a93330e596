/**
 * Empties a large array now. Left alone, its memory comes back when the browser next tidies up, and by then the next ones
 * have been made. Only what the browser itself has never been handed is emptied at once.
 */
export function giveBack({ buffer }: Uint8Array | Uint8ClampedArray): void {
  (buffer as ArrayBuffer).transfer?.(0); // Node.js 20 can't
}
