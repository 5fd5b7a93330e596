import { Readable, Writable } from "node:stream";
import { expect, test, vi } from "vitest";
import { createStreamUp } from "./stream-up";
import { createUploads } from "./uploads";

test("a file that has gone up keeps its line until it is answered, while another goes up", async () => {
  const requests: Writable[] = [];
  const request = () => {
    const made = new Writable({ write: (_, __, taken) => taken() });
    requests.push(Object.assign(made, { abort: () => made.destroy() }));
    return made;
  };
  const closeAllConnections = vi.fn(async () => {});
  const streamUp = createStreamUp({ net: { request } } as never, { closeAllConnections } as never);
  const send = async () => {
    const place = requests.length;
    const answer = streamUp("https://a.example", { body: new Blob(["plan"]).stream() });
    await expect.poll(() => requests[place]?.closed).toBe(true);
    const sent = requests[place]!;
    return async () => {
      sent.emit("response", Object.assign(Readable.from([Buffer.from("{}")]), { statusCode: 200, headers: {} }));
      expect(await (await answer).text()).toBe("{}");
    };
  };

  const [first, second] = [await send(), await send()];
  expect(closeAllConnections).toHaveBeenCalledTimes(1);
  await Promise.all([first(), second()]);
  await (await send())();
  expect(closeAllConnections).toHaveBeenCalledTimes(2); // none waits: the next file gets a fresh line
});

test("whoever hands over a file's pieces hears that its line broke, also while one waits", async () => {
  const request = Object.assign(new Writable({ write: () => {} }), { abort: () => {} }); // the line takes no more
  const streamUp = createStreamUp({ net: { request: () => request } } as never, { closeAllConnections() {} } as never);
  const uploads = createUploads();
  const answer = streamUp("https://a.example", uploads.open("plan"));
  const pieces = Array.from({ length: 9 }, () => uploads.take("plan", new Uint8Array(99_999)));
  await expect.poll(() => request.writableNeedDrain).toBe(true);
  request.emit("error", new Error("net::ERR_CONNECTION_RESET"));
  await expect(answer).rejects.toThrow("RESET");
  uploads.end("plan");
  expect(await pieces.at(-1)).toBe(false);
});
