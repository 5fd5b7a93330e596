/*
 * Checks how open PDFs are shared, closed and fetched again, using PDFs served from blobs or by a
 * mocked fetch. Blob files are read whole in one request, so counting fetches counts loads, while
 * longScan answers by byte range to reach the reading in parts. The cache belongs to its module
 * and outlasts a test, so the tests keep their addresses apart.
 */
import { afterEach, expect, test, vi } from "vitest";
import { pdfOf } from "./files.fixture";
import { pageTexts, usePdf } from "./pdf-cache";

afterEach(() => vi.restoreAllMocks());

const fileOf = (...words: string[]) => {
  const pages = words.map((word) => ({ words: [[word, 60, 700] as [string, number, number]] }));
  return { url: URL.createObjectURL(new Blob([pdfOf(...pages)])), name: "deed.pdf" };
};

test("four documents stay open; the one used longest ago gives way, unless someone reads it still", async () => {
  const files = ["a", "b", "c", "d", "e"].map((word) => fileOf(word));
  const read = vi.spyOn(window, "fetch");
  const reading = new AbortController();
  // Both calls start before the file has loaded, so they must share one pending load.
  const [, held] = await Promise.all([pageTexts(files[0]), usePdf(files[0]!, reading.signal)]);
  expect(read).toHaveBeenCalledTimes(1);
  // The first is open already, so four fetches are added: 1 + 4 = 5. The fifth document pushes the
  // first out of the cache, but held's use keeps it from being destroyed.
  for (const file of files) await pageTexts(file);
  expect(read).toHaveBeenCalledTimes(5);
  expect(held.loadingTask.destroyed).toBe(false);
  reading.abort();
  // Closing happens in a promise callback after the abort, hence the polling.
  await expect.poll(() => held.loadingTask.destroyed).toBe(true);
  expect(await pageTexts(files[0])).toEqual(["a "]);
  expect(read).toHaveBeenCalledTimes(6);
});

test("the words of 40 pages are enough; a scan has none", async () => {
  expect(await pageTexts(fileOf(...Array.from({ length: 60 }, (_, place) => `page ${place}`)))).toHaveLength(40);
  // The type is turned down before the address is used.
  expect(await pageTexts({ url: "/never-asked", mime: "image/tiff" })).toEqual([]);
});

test("a document that couldn't be read is asked for again", async () => {
  const file = fileOf("a");
  vi.spyOn(window, "fetch").mockResolvedValueOnce(new Response("", { status: 404 }));
  await expect(pageTexts(file)).rejects.toThrow("Could not read the document (HTTP 404).");
  expect(await pageTexts(file)).toEqual(["a "]);
});

/** A scan of many parts. The second that is asked for has another answer. */
function longScan(url: string, second: () => Response) {
  const file = pdfOf(
    ...Array.from({ length: 300 }, (_, place) => ({
      words: [[`page ${place}`, 60, 700] as [string, number, number]],
    })),
  );
  const asked: string[] = [];
  vi.spyOn(window, "fetch").mockImplementation(async (_, options) => {
    const range = new Headers(options?.headers).get("Range")!;
    asked.push(range);
    // Counted over all loads of this scan: the odd answer comes once, and asking again gets the
    // real bytes.
    if (asked.length === 2) return second();
    const [from, to] = range.match(/\d+/g)!.map(Number) as [number, number];
    const headers = { "Content-Range": `bytes ${from}-${to}/${file.length}` };
    return new Response(file.slice(from, to + 1), { status: 206, headers });
  });
  return { asked, words: () => pageTexts({ url, name: "scan.pdf" }) };
}

const signIn = () => new Response("<h1>Sign in</h1>", { headers: { "Content-Type": "text/html" } });
const broken = () => {
  throw new TypeError("Failed to fetch");
};
test.each([
  ["whose line broke", broken],
  ["in whose place a web server asked to sign in", signIn],
])("a long scan's part %s comes with a later try", async (_, second) => {
  // An address for each case, or the second would get the first one's cached document.
  const { asked, words } = longScan(`/${second.name}.pdf`, second);
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  let texts: string[] = [];
  void words().then((read) => void (texts = read));
  while (!texts.length) await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  const again = asked.filter((range) => range === asked[1]);
  // Two requests for the second range: the failed one and its retry.
  expect([texts[39], asked[0], again.length]).toEqual(["page 39 ", "bytes=0-65535", 2]);
});

test("a long scan whose part is refused isn't asked for on and on, but read anew once it is opened again", async () => {
  const { words } = longScan("/refused.pdf", () => new Response("", { status: 404 }));
  await expect(words()).rejects.toThrow("Could not read the document (HTTP 404).");
  expect((await words())[39]).toBe("page 39 ");
});
