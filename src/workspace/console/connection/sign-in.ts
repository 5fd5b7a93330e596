import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { SignIn } from "./parts";

/** To come. */
export function createSignIn(_host: ConsoleHost, _later: Later): SignIn {
  return {
    signInBox: () => document.createElement("div"),
    merroSignInChat: () => {},
    merroSignInDialog: () => {},
    merroConnectDialog: async () => {},
    merroPlace: async () => false,
  };
}
