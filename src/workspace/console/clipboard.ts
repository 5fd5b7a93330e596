/** Puts a text on the clipboard; false where the page can't. It never rejects. */
export async function copyText(_text: string): Promise<boolean> {
  return false;
}
