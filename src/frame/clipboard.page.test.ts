import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { copyText } from "./clipboard";

afterEach(() => vi.restoreAllMocks());

test("a text is copied through the page where the browser has no clipboard for it", async () => {
  vi.spyOn(navigator.clipboard, "writeText").mockRejectedValue(new Error("refused"));
  const copied: string[] = [];
  const listener = ({ target }: Event) => copied.push((target as HTMLTextAreaElement).value);
  document.addEventListener("copy", listener);
  const answers: Promise<boolean>[] = [];
  const button = document.createElement("button");
  button.textContent = "Copy";
  button.onclick = () => answers.push(copyText("Book 6994,\nPage 118"));
  document.body.append(button);

  await page.getByRole("button", { name: "Copy" }).click();
  expect([await answers[0], copied]).toEqual([true, ["Book 6994,\nPage 118"]]);
  expect([document.activeElement, document.querySelector("textarea")]).toEqual([button, null]);

  vi.spyOn(document, "execCommand").mockReturnValue(false);
  expect(await copyText("again")).toBe(false);
  document.removeEventListener("copy", listener);
  button.remove();
});

test("the clipboard is asked for at the press, though the text takes long", async () => {
  const write = vi.spyOn(navigator.clipboard, "write").mockResolvedValue();
  let say = (_: string) => {};
  const copied = copyText(new Promise<string>((text) => (say = text)));
  expect(write).toHaveBeenCalledOnce();
  say("Book 6994");
  const blob = await write.mock.calls[0]![0][0]!.getType("text/plain");
  expect([await copied, await blob.text()]).toEqual([true, "Book 6994"]);
});
