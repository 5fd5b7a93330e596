export interface FileKind {
  ext: "pdf" | "tif" | "png" | "jpg";
  type: string;
}

const PDF_MARK = "%PDF-";
/** A PDF may begin with other bytes, as far as here. */
const PDF_START = 1024;

const STARTS: [bytes: number[], kind: FileKind][] = [
  [[0x49, 0x49, 0x2a, 0x00], { ext: "tif", type: "image/tiff" }],
  [[0x4d, 0x4d, 0x00, 0x2a], { ext: "tif", type: "image/tiff" }],
  [[0x89, 0x50, 0x4e, 0x47], { ext: "png", type: "image/png" }],
  [[0xff, 0xd8, 0xff], { ext: "jpg", type: "image/jpeg" }],
];

/** What a file is by its first bytes, whatever its name says; null for a registry's login page and all else. */
export function sniff(bytes: Uint8Array): FileKind | null {
  if (String.fromCharCode(...bytes.subarray(0, PDF_START)).includes(PDF_MARK)) {
    return { ext: "pdf", type: "application/pdf" };
  }
  return STARTS.find(([start]) => start.every((byte, at) => bytes[at] === byte))?.[1] ?? null;
}

/** As telephones take their photos. Browsers don't show them. */
export const isHeic = (bytes: Uint8Array): boolean =>
  /^ftyp(?:hei|hev|mif1|msf1)/.test(String.fromCharCode(...bytes.subarray(4, 12)));
