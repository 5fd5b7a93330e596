/** Spoken numbers, bearings and book and page in a surveyor's notation. */
export interface SpeechWords {
  number(words: string): number | null;
  tidy(text: string | null | undefined): string;
}

export interface SpeechOptions {
  button: HTMLButtonElement;
  input: HTMLTextAreaElement;
  toast(text: string, isError?: boolean, ms?: number): unknown;
  /** Whether the button is to show. */
  available: boolean | Promise<boolean>;
  /** The shortcut as shown. */
  keys: string;
}

export interface Microphone {
  readonly busy: boolean;
  readonly shown: boolean;
  readonly state: "idle" | "recording" | "working";
  toggle(): void;
  stop(): void;
  /** One channel at 16,000 samples a second. */
  transcribe(audio: Float32Array): Promise<string>;
}

export interface Speech {
  attach(options: SpeechOptions): Microphone;
}
