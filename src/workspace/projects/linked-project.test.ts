import { afterEach, expect, test, vi } from "vitest";
import { hubAddress } from "./hub";
import { openLinkedProject } from "./linked-project";

afterEach(() => vi.unstubAllGlobals());

async function follow(hash: string, page = "https://firm.example/maps/index.html"): Promise<string> {
  const { origin, protocol, host, pathname, search } = new URL(page);
  vi.stubGlobal("location", { hash, href: page + hash, origin, protocol, host, pathname, search });
  vi.stubGlobal("history", { replaceState: () => told.push("address cleared") });
  const files: Record<string, string> = {
    "/maps/Howe Farm.corvane": "PK",
    "/maps/2026/a.corvane.b64.txt": "U\nEs=\n",
    "/maps/Lot #4, 100%.corvane": "PK",
  };
  vi.stubGlobal("fetch", async ({ pathname }: URL) => {
    const file = files[decodeURIComponent(pathname)];
    return new Response(file, { status: file ? 200 : 404 });
  });
  const told: string[] = [];
  const known: Record<string, unknown> = { "project/byid?id=pr_0123456789": { map: "/howe.deedmap" } };
  await openLinkedProject({
    edition: { OFFLINE: false },
    storage: { apiJSON: async (address) => (known[address] as never) ?? Promise.reject(new Error("404")) },
    map: { open: async (map) => !!told.push(`opened ${map}`) },
    files: { openSystemFile: ({ name, bytes }) => void told.push(`${name}: ${new TextDecoder().decode(bytes)}`) },
    toast: (text) => told.push(text),
  });
  return told.join();
}

const REFUSED = "Couldn't open the project this page names: ";

test.each([
  ["#open=Howe%20Farm.corvane", "Howe Farm.corvane: PK"],
  ["#open=2026%2Fa.corvane.b64.txt", "a.corvane: PK"],
  ["#open=Lot%20%234,%20100%25.corvane", "Lot #4, 100%.corvane: PK"],
  ["#open=gone.corvane", `${REFUSED}HTTP 404.`],
  ["#open=https%3A%2F%2Felsewhere.example%2Fa.corvane", `${REFUSED}not beside this page.`],
  ["#open=javascript:alert(1)%2F%2Fa.corvane", `${REFUSED}not beside this page.`],
  ["#open=a.corvane&more", ""],
  ["#open=notes.pdf", ""],
  ["#project=pr_0123456789", "opened /howe.deedmap,address cleared"],
  ["#project=pr_gone456789", "Couldn't open that project: it isn't on this agent."],
  ["#project=pr_01234567890", ""],
  ["#project=pr_ABCDEFGHIJ", ""],
])("%s", async (hash, told) => expect(await follow(hash)).toBe(told));

test("a page opened as a file follows no address that isn't a file's", async () => {
  const page = "file:///maps/corvane.html";
  for (const elsewhere of ["data:text/plain,PK.corvane", "other:PK.corvane"])
    expect(await follow(`#open=${encodeURIComponent(elsewhere)}`, page)).toBe(`${REFUSED}not beside this page.`);
});

test.each([
  ["https://hub.example/firm", "https://hub.example/firm"],
  ["http://hub.example/", ""],
  ["https://me:secret@hub.example/", ""],
  ["javascript:alert(1)", ""],
  [undefined, ""],
])("the Hub's page %s", (text, address) => expect(hubAddress(text)).toBe(address));
