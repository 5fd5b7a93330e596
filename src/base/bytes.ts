const SIZES = ["bytes", "KB", "MB", "GB", "TB"];

/** "1.5 MB"; "?" for what is no size. */
export function bytesText(bytes: unknown): string {
  if (typeof bytes !== "number" || !(bytes >= 0)) return "?";
  let [size, unit] = [bytes, 0];
  for (; size >= 1024 && unit < SIZES.length - 1; unit++) size /= 1024;
  return `${unit === 0 ? size : size.toFixed(size < 100 ? 1 : 0)} ${SIZES[unit]}`;
}
