import type { KeptSpace } from "../types";

/** What the way to the agent gives the rest of the console. */
export interface ConnectionParts {
  readonly signIn: SignIn;
  readonly connection: Connection;
  readonly connectionDialog: { merroConnectionDialog(): Promise<unknown> };
  readonly sending: { sendToMerro(map?: string): Promise<void> };
  readonly changes: { merroChangesDialog(): void };
  readonly kept: KeptDocuments;
}

export type BoxLook = "chat-signin" | "merro-signin-dlg";

/** sign-in.ts */
export interface SignIn {
  signInBox(look: BoxLook): HTMLElement;
  /** Brings the chat's header and box up to date. */
  merroSignInChat(): void;
  merroSignInDialog(): void;
  merroConnectDialog(agent?: string, options?: { sendAfter?: string }): Promise<void>;
  /** Saves the map and reloads the page in the other place; false when the map couldn't be saved. */
  merroPlace(withMerro: boolean): Promise<boolean>;
}

export interface MerroState {
  /** "none" until an agent has answered here: nothing but the connection check is then asked unbidden. */
  state: "none" | "ok" | "mock" | "held" | "offline" | "old";
  /** Why it is offline. */
  cause: string;
  label: string;
  hint: string;
  busy: boolean;
}

/** Who wants the agent woken: a request, the page's start, the owner's press, or a stop. */
export type WakeReason = "auto" | "reload" | "button" | "quiet";

/** connection.ts */
export interface Connection {
  readonly merroState: MerroState;
  checkMerro(): Promise<void>;
  merroTooOld(): void;
  merroWake(why: WakeReason): Promise<boolean>;
}

/** settings.ts: the agent's documents on this device, beside the settings themselves. */
export interface KeptDocuments {
  readKeptSpace(): Promise<void>;
  readonly keptSpace: KeptSpace | null;
}
