/** The blob links this page has given out for files, its own and a server's, and what each stands for. */
const blobs = new Map<string, Blob>();

let before: typeof fetch | null = null;

/**
 * Answers requests for our own links from their blobs: some hosts' content policy refuses to fetch blob links. Anything
 * else goes to the request function that was there before.
 */
export function answerOwnLinks(): void {
  if (before) return;
  before = globalThis.fetch;
  globalThis.fetch = (input, init) => {
    const address = input instanceof Request ? input.url : String(input);
    const blob = blobs.get(address);
    if (!blob) return before!.call(globalThis, input, init);
    const headers = { "Content-Type": blob.type || "application/octet-stream" };
    return Promise.resolve(new Response(blob, { status: 200, headers }));
  };
}

/** The request function as it was before the store wrapped it. */
export const plainFetch: typeof fetch = (input, init) => (before ?? globalThis.fetch).call(globalThis, input, init);

export function linkTo(blob: Blob): string {
  const url = URL.createObjectURL(blob);
  blobs.set(url, blob);
  return url;
}

export function withdraw(url: string): void {
  URL.revokeObjectURL(url);
  blobs.delete(url);
}
