import { isRecord } from "../base";
import type { ShellAnswer, ShellRequest } from "../base/types";
import { host } from "./host";
import { linkTo } from "./links";

/** The request got no answer through the desktop shell. */
export class ShellFailure extends Error {
  override name = "ShellFailure";

  constructor(
    readonly say: string,
    readonly code: string,
  ) {
    super(say || "Merro can't be reached just now.");
  }
}

type ShellInit = Pick<RequestInit, "method" | "body" | "signal"> & { headers: Headers };

/** One request to the agent's server through the shell, answered as a request function would. */
export async function askShell(path: string, request: ShellInit): Promise<Response> {
  const { method = "GET", body, headers, signal } = request;
  if (signal?.aborted) throw stopped();
  const key = headers.get("Idempotency-Key");
  const { merroRequest, merroPiece, merroCancel } = host().CorvaneDesktop!;
  const large = merroPiece && body && typeof body !== "string" && (body as Blob).size > PIECE ? (body as Blob) : null;
  const sent = {
    method,
    path: `api/${path}`,
    active: headers.get("X-Corvane-Active") === "1",
    ...(key && { key }),
    ...(typeof body === "string" ? { json: body } : body && !large ? { bytes: await bytesOf(body as Blob) } : {}),
  };
  const asked = large ? inPieces(sent, large, signal) : merroRequest!(sent);
  const answer = await unlessStopped(asked, signal).catch((error) => {
    // A stream that nobody waits for any more would hold the agent.
    asked.then((late) => late?.stream !== undefined && merroCancel?.(late.stream)).catch(() => {});
    throw error;
  });
  if (!answer || answer.error !== undefined) return refused(answer);
  if (answer.stream !== undefined) return streamed(answer, signal);
  if (answer.bytes) {
    const type = answer.mime || "application/octet-stream";
    return new Response(answer.bytes as BodyInit, { status: answer.status, headers: { "Content-Type": type } });
  }
  const linked = isLinked(path) && answer.status! >= 200 && answer.status! < 300;
  return textAnswer(answer, linked ? await withLinks(answer.text ?? "") : answer.text);
}

/** More than this is never in memory of a file that is sent. */
const PIECE = 4_000_000;

const bytesOf = async (body: Blob): Promise<Uint8Array> => new Uint8Array(await body.arrayBuffer());

async function inPieces(request: ShellRequest, file: Blob, signal?: AbortSignal | null) {
  const { merroRequest, merroPiece, merroCancel } = host().CorvaneDesktop!;
  for (let tries = 0; ; tries++) {
    signal?.throwIfAborted();
    const id = crypto.randomUUID();
    const stop = () => void merroCancel!(id);
    signal?.addEventListener("abort", stop, { once: true });
    try {
      const asked = merroRequest!({ ...request, upload: { id, size: file.size } });
      asked.catch(() => {}); // it is heard below, unless the file can't be read
      let isWanted: boolean | undefined = true;
      for (let at = 0; at < file.size && isWanted; at += PIECE) {
        isWanted = await merroPiece!(id, await bytesOf(file.slice(at, at + PIECE)));
      }
      if (isWanted) await merroPiece!(id, null);
      const answer = await asked;
      if (answer?.status !== 401 || tries > 0) return answer; // else the agent forgot the session, and there is a new one
    } catch (error) {
      stop();
      throw error;
    } finally {
      signal?.removeEventListener("abort", stop);
    }
  }
}

const stopped = (): DOMException => new DOMException("Stopped", "AbortError");

function unlessStopped<T>(answer: Promise<T>, signal?: AbortSignal | null): Promise<T> {
  if (!signal) return answer;
  return new Promise((resolve, reject) => {
    const stop = () => reject(stopped());
    signal.addEventListener("abort", stop, { once: true });
    answer.then(resolve, reject).finally(() => signal.removeEventListener("abort", stop));
  });
}

function refused(answer: ShellAnswer | null | undefined): Response {
  const { error = "", say = "" } = answer ?? {};
  if (error === "signed-out") return Response.json({ error: say }, { status: 401 });
  if (error === "update") return Response.json({ error: say, reason: "update" }, { status: 426 });
  if (error === "refused") return Response.json({ error: say }, { status: 400 });
  if (error === "too-big") return Response.json({ error: say, reason: "too-big" }, { status: 400 });
  throw new ShellFailure(say, error);
}

const NO_BODY = new Set([204, 205, 304]);

function textAnswer({ status = 200, mime }: ShellAnswer, text: string | undefined): Response {
  const headers = mime ? { "Content-Type": mime } : undefined;
  return new Response(NO_BODY.has(status) ? null : (text ?? ""), { status, headers });
}

function streamed({ stream, status, mime }: ShellAnswer, signal?: AbortSignal | null): Response {
  const { merroRead, merroCancel } = host().CorvaneDesktop!;
  let ended = false;
  const end = () => {
    if (!ended) merroCancel?.(stream);
    ended = true;
  };
  const encoder = new TextEncoder();
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      signal?.addEventListener("abort", () => {
        if (ended) return;
        end();
        controller.error(stopped());
      });
    },
    async pull(controller) {
      const part = await Promise.resolve(merroRead?.(stream)).catch(() => null);
      if (ended) return;
      if (part?.text) controller.enqueue(encoder.encode(part.text));
      if (part && !part.done) return;
      ended = true;
      controller.close();
    },
    cancel: end,
  });
  return new Response(body, { status, headers: mime ? { "Content-Type": mime } : undefined });
}

const LINKED = new Set(["files/resolve", "deedmap", "deedmap/upload", "deedmap/convert", "upload"]);
const isLinked = (path: string): boolean => LINKED.has(path.split("?")[0]!);

/** The JSON with the server's download links made into links that this page can open. */
async function withLinks(text: string): Promise<string> {
  let json: unknown;
  try {
    json = JSON.parse(text);
  } catch {
    return text;
  }
  const waiting = [...filesIn(json, 0)];
  const work = async () => {
    for (let file = waiting.shift(); file; file = waiting.shift()) await linkFile(file);
  };
  await Promise.all([work(), work(), work()]);
  return JSON.stringify(json);
}

type Linked = Record<string, unknown> & { url: string };

function* filesIn(value: unknown, depth: number): Generator<Linked> {
  if (typeof value !== "object" || value === null || depth > 5) return;
  if (isRecord(value) && typeof value.url === "string" && value.url.startsWith("files/dl/")) yield value as Linked;
  for (const inner of Object.values(value)) yield* filesIn(inner, depth + 1);
}

/** The blob link of each server file that this page has fetched. */
const fetched = new Map<string, string>();

async function linkFile(file: Linked): Promise<void> {
  const key = [file.path, file.size, file.modified].join("|");
  let url = fetched.get(key);
  if (!url) {
    const answer = await Promise.resolve(
      host().CorvaneDesktop!.merroRequest!({ method: "GET", path: file.url, active: false }),
    ).catch(() => null);
    if (!answer?.bytes || answer.error !== undefined) {
      file.url = "data:application/octet-stream,";
      file.unavailable = true;
      return;
    }
    const type = String(file.mime || answer.mime || "application/octet-stream");
    url = linkTo(new Blob([answer.bytes as BlobPart], { type }));
    fetched.set(key, url);
  }
  file.url = url;
}
