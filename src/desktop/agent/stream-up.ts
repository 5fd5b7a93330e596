import { Readable, type Writable } from "node:stream";
import type { ReadableStream as NodeStream } from "node:stream/web";
import type { Session } from "electron";
import type { Platform } from "../types";

/**
 * Sends a body that comes in pieces, which a session's own `fetch` would gather before it sends any of it. The session is for
 * this alone.
 */
export function createStreamUp({ net }: Pick<Platform, "net">, session: Session) {
  let underWay = 0;

  return async (url: string, { method, headers, body, signal }: RequestInit): Promise<Response> => {
    underWay++;
    // Where a line breaks that was used before, the platform begins again by itself, and waits for ever for pieces that are gone.
    if (underWay === 1) await session.closeAllConnections();
    return new Promise((resolve, reject) => {
      const sent = headers as Record<string, string>;
      const request = net.request({ session, url, method, headers: sent, redirect: "error" });
      request.chunkedEncoding = true;
      request.on("close", () => underWay--);
      request.on("error", reject);
      request.on("response", (answer) => {
        const { statusCode: status } = answer;
        const type = answer.headers["content-type"];
        const given = Readable.toWeb(answer as unknown as Readable) as ReadableStream<Uint8Array>;
        resolve(new Response(given, { status, headers: type ? { "Content-Type": String(type) } : {} }));
      });
      const stop = () => {
        request.abort();
        reject(signal!.reason);
      };
      if (signal?.aborted) return stop();
      signal?.addEventListener("abort", stop, { once: true });
      const pieces = Readable.fromWeb(body as NodeStream);
      pieces.on("error", reject);
      pieces.pipe(request as unknown as NodeJS.WritableStream);
      // The platform's own stream behind the request also tells of a line that ended, which nobody would hear.
      pieces.once("data", () => (request as unknown as { _body?: Writable })._body?.on("error", reject));
    });
  };
}
