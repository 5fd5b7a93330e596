import { h } from "../../base";

const RELEASE_MS = 10_000;

/** Hands the user a file to keep, and answers its name. */
export function saveFile(name: string, bytes: Uint8Array<ArrayBuffer>, type = "application/zip"): string {
  const address = URL.createObjectURL(new Blob([bytes], { type }));
  const link = h("a", { href: address, download: name, hidden: true });
  document.body.append(link);
  link.click();
  // The browser may still be reading the file.
  setTimeout(() => {
    URL.revokeObjectURL(address);
    link.remove();
  }, RELEASE_MS);
  return name;
}
