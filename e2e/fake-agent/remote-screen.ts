/*
 * Does the server's half of a WebSocket handshake by hand, then plays a small RFB server on the
 * socket. `unframed` takes whole frames off the incoming bytes, their contents are joined in
 * `said`, and `conversation` uses up whole messages from there, however the frames cut them. Its
 * answers go out through `framed`. What clients do is kept in `browsers.screens`, where a test can
 * read it or hang up.
 */
import { createHash } from "node:crypto";
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import type { Browsers } from "./browsers";

// A browser's own screen: just enough of RFB 3.8 over a WebSocket for a client to see a picture and use it.

const [WIDTH, HEIGHT] = [640, 400];
/**
 * The fixed text that the WebSocket standard has a server add to the client's key before hashing;
 * with another value clients refuse the handshake.
 */
const ACCEPTS = "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";

export function serveScreen(browsers: Browsers, incoming: IncomingMessage, socket: Duplex): void {
  const address = new URL(incoming.url ?? "/", "http://corvane");
  const id = address.searchParams.get("id") ?? "";
  const key = incoming.headers["sec-websocket-key"];
  const isAway = browsers.sentAway !== null;
  if (browsers.sentAway !== null) browsers.sentAway++;
  if (isAway || address.pathname !== "/api/browser/screen" || browsers.all.get(id)?.view !== "screen" || !key) {
    socket.end("HTTP/1.1 404 Not Found\r\n\r\n");
    return;
  }
  const accept = createHash("sha1")
    .update(key + ACCEPTS)
    .digest("base64");
  const lines = ["HTTP/1.1 101 Switching Protocols", "Upgrade: websocket", "Connection: Upgrade"];
  socket.write(`${[...lines, `Sec-WebSocket-Accept: ${accept}`].join("\r\n")}\r\n\r\n`);
  // Without a listener, an `error` event on the socket would be thrown and could end the process.
  socket.on("error", () => {});

  // The record outlives the connection: a client that comes back adds to the same keys and
  // presses, and `hangUp` then cuts the newest socket.
  const seen = browsers.screens.get(id) ?? { keys: [], presses: 0, views: 0, hangUp() {} };
  seen.hangUp = () => socket.destroy();
  browsers.screens.set(id, seen);
  seen.views++;
  const talk = conversation((bytes) => socket.write(framed(bytes)), seen);
  let frames = Buffer.alloc(0);
  let said = Buffer.alloc(0);
  socket.on("data", (part: Buffer) => {
    frames = Buffer.concat([frames, part]);
    for (let frame = unframed(frames); frame; frame = unframed(frames)) {
      frames = frames.subarray(frame.size);
      if (frame.code === 8) {
        socket.end();
        return;
      }
      said = Buffer.concat([said, frame.bytes]);
    }
    for (let used = talk(said); used > 0; used = talk(said)) said = said.subarray(used);
  });
}

/** Answers what the client said first, and how many of its bytes that was; 0 while it isn't whole. */
function conversation(send: (bytes: Buffer) => void, seen: { keys: number[]; presses: number }) {
  send(Buffer.from("RFB 003.008\n"));
  let step = 0;
  let drawn = false;

  function hello(said: Buffer): number {
    // Lengths of the client's three opening messages: its version, the way it signs in, and
    // whether it shares the screen. `step` moves on after each, and at 3 the ordinary messages
    // begin.
    const sizes = [12, 1, 1];
    if (said.length < sizes[step]!) return 0;
    if (step === 0) send(Buffer.from([1, 1])); // one way to sign in: none
    if (step === 1) send(Buffer.alloc(4));
    if (step === 2) {
      const name = Buffer.from("Browser");
      const init = Buffer.alloc(24);
      init.writeUInt16BE(WIDTH, 0);
      init.writeUInt16BE(HEIGHT, 2);
      // 32 bits a pixel, 24 of them colour, lowest byte first, with red, green and blue shifted by
      // 0, 8 and 16. `picture` has to write its bytes in that order: red, green, blue, and one
      // unused.
      init.set([32, 24, 0, 1, 0, 255, 0, 255, 0, 255, 0, 8, 16], 4);
      init.writeUInt32BE(name.length, 20);
      send(Buffer.concat([init, name]));
    }
    return sizes[step++]!;
  }

  return (said: Buffer): number => {
    if (!said.length) return 0;
    if (step < 3) return hello(said);
    const size = sizeOf(said);
    if (!size || said.length < size) return 0;
    // The picture stays the same, so only the first request for it is answered.
    if (said[0] === 3 && !drawn) {
      drawn = true;
      send(picture());
    }
    // The second byte tells a press from a release, so a key counts once, when it goes down. For
    // the pointer it holds the buttons, so moving with one held down adds to `presses` with each
    // message.
    if (said[0] === 4 && said[1]) seen.keys.push(said.readUInt32BE(4));
    if (said[0] === 5 && said[1]) seen.presses++;
    return size;
  };
}

/** Of one message of the client's, by its first byte. */
function sizeOf(said: Buffer): number {
  // A result of 0 means that the length itself hasn't arrived yet. A list of 3 encodings takes 4 +
  // 4 * 3 = 16 bytes. Clipboard lengths may be negative in an extension of the protocol, hence
  // `Math.abs`. An unknown type uses up all that is there, as its end can't be found.
  const [type] = said;
  if (type === 2) return said.length < 4 ? 0 : 4 + 4 * said.readUInt16BE(2);
  if (type === 6) return said.length < 8 ? 0 : 8 + Math.abs(said.readInt32BE(4));
  return { 0: 20, 3: 10, 4: 8, 5: 6 }[type!] ?? said.length;
}

/** A page with a dark head, as raw pixels. */
function picture(): Buffer {
  const head = Buffer.alloc(16);
  head.writeUInt16BE(1, 2);
  head.writeUInt16BE(WIDTH, 8);
  head.writeUInt16BE(HEIGHT, 10);
  const pixels = Buffer.alloc(WIDTH * HEIGHT * 4, 0xff);
  for (let at = 0; at < WIDTH * 48 * 4; at += 4) pixels.set([0x25, 0x51, 0x3b], at);
  return Buffer.concat([head, pixels]);
}

function framed(bytes: Buffer): Buffer {
  // 125 bytes fit a head of 2, 126 need one of 4, and 65,536 one of 10. The picture, with
  // 1,024,016 bytes, takes the longest.
  const head = Buffer.alloc(bytes.length < 126 ? 2 : bytes.length < 65_536 ? 4 : 10);
  head[0] = 0x82;
  head[1] = head.length === 2 ? bytes.length : head.length === 4 ? 126 : 127;
  if (head.length === 4) head.writeUInt16BE(bytes.length, 2);
  if (head.length === 10) head.writeBigUInt64BE(BigInt(bytes.length), 2);
  return Buffer.concat([head, bytes]);
}

/** The client's first frame, its mask taken off; null while it isn't whole. No client here sends 64 KB at once. */
function unframed(frames: Buffer): { code: number; bytes: Buffer; size: number } | null {
  // The smallest frame of a client is 2 bytes of head and 4 of mask. With 200 bytes of content,
  // `short` is 126, the mask starts at 4 and `size` is 208.
  if (frames.length < 6) return null;
  const short = frames[1]! & 127;
  const from = short === 126 ? 4 : 2;
  const length = short === 126 ? frames.readUInt16BE(2) : short;
  const size = from + 4 + length;
  if (frames.length < size) return null;
  const mask = frames.subarray(from, from + 4);
  const bytes = Buffer.from(frames.subarray(from + 4, size).map((byte, at) => byte ^ mask[at % 4]!));
  return { code: frames[0]! & 15, bytes, size };
}
