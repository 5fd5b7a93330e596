/** A finished export fails closed, and says no more than this: the reason could name what must stay private. */
export function exportRefused(): Error {
  const message = "This project couldn't be prepared for export. Nothing was saved.";
  return Object.assign(new Error(message), { code: "EXPORT_REFUSED" });
}
