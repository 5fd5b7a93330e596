const PICTURES = /^(?:\x89PNG|\xff\xd8\xff|GIF8[79]a|II\*\0|MM\0\*|RIFF[\s\S]{4}WEBP)/;

/** By its first bytes: a name can say anything. */
export function fileType(bytes: Uint8Array): "pdf" | "image" | "other" {
  const start = Buffer.from(bytes.subarray(0, 16)).toString("latin1");
  if (start.trimStart().startsWith("%PDF")) return "pdf";
  return PICTURES.test(start) ? "image" : "other";
}
