import { afterEach, expect, test, vi } from "vitest";
import { h } from "../../base";
import { CorvaneSpeech } from "./speech";

/** What the made-up worker answers; an error fails the worker itself. */
let heard: string | Error = "";
let made = 0;

class Reader extends EventTarget {
  constructor() {
    super();
    made++;
  }
  terminate(): void {}
  postMessage({ id }: { id: number }): void {
    const isError = heard instanceof Error;
    const data = { id, text: heard };
    queueMicrotask(() => this.dispatchEvent(isError ? new ErrorEvent("error") : new MessageEvent("message", { data })));
  }
}

let track = { stop: vi.fn() };

/** A tenth of a second of silence, as a sound file. */
function sound(): Blob {
  const samples = 800;
  const bytes = new TextEncoder().encode("RIFF....WAVEfmt ....................data....");
  const header = new DataView(bytes.buffer);
  header.setUint32(4, 36 + samples * 2, true);
  header.setUint32(16, 16, true);
  header.setUint16(20, 1, true);
  header.setUint16(22, 1, true);
  header.setUint32(24, 8000, true);
  header.setUint32(28, 16_000, true);
  header.setUint16(32, 2, true);
  header.setUint16(34, 16, true);
  header.setUint32(40, samples * 2, true);
  return new Blob([bytes, new Uint8Array(samples * 2)], { type: "audio/wav" });
}

/** Chromium records nothing where nobody has touched the page. */
class Recorder extends EventTarget {
  mimeType = "audio/wav";
  start(): void {}
  stop(): void {
    this.dispatchEvent(Object.assign(new Event("dataavailable"), { data: sound() }));
    this.dispatchEvent(new Event("stop"));
  }
}

function microphone(): void {
  track = { stop: vi.fn() };
  const stream = { getTracks: () => [track] } as unknown as MediaStream;
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockResolvedValue(stream);
  vi.stubGlobal("MediaRecorder", Recorder);
  vi.stubGlobal("Worker", Reader);
}

function attached(value = "") {
  const button = h("button");
  const input = h("textarea", { placeholder: "Chat with Merro…" });
  input.value = value;
  const toast = vi.fn();
  document.body.replaceChildren(button, input);
  const mic = CorvaneSpeech.attach({ button, input, toast, available: true, keys: "" });
  return { button, input, toast, mic };
}

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

async function say({ button, mic }: ReturnType<typeof attached>): Promise<void> {
  button.click();
  await expect.poll(() => mic.state).toBe("recording");
  button.click();
  await expect.poll(() => mic.state).toBe("idle");
}

test("what is said is added to the message box in a surveyor's notation, and the microphone let go", async () => {
  microphone();
  heard = "north forty five degrees east";
  const chat = attached("Deed to");
  await say(chat);
  expect(chat.input.value).toBe("Deed to N 45° E");
  expect(chat.input.placeholder).toBe("Chat with Merro…");
  expect(track.stop).toHaveBeenCalled();
});

test("no words and a failed reader leave the box as it was, and the next recording makes a new reader", async () => {
  microphone();
  const chat = attached("Deed");
  heard = "[BLANK_AUDIO]";
  await say(chat);
  expect(chat.toast).toHaveBeenLastCalledWith(expect.stringContaining("didn't hear any words"), true);
  heard = new Error();
  await say(chat);
  expect(chat.toast).toHaveBeenLastCalledWith(expect.stringContaining("couldn't write down"), true);
  const before = made;
  heard = "yes";
  await say(chat);
  expect(made).toBe(before + 1);
  expect(chat.input.value).toBe("Deed yes");
});

test("a refused microphone says how to allow it", async () => {
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockRejectedValue(new DOMException("", "NotAllowedError"));
  const { button, toast, mic } = attached();
  button.click();
  await expect.poll(() => toast).toHaveBeenCalledWith(expect.stringContaining("Allow it for this site"), true);
  expect(mic.state).toBe("idle");
});
