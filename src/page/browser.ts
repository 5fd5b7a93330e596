import "./styles/index.css";
import { MerroBrowser } from "../agent";
import { h } from "../base";
import { CorvaneLook } from "../frame";
import { LocalApi } from "../store";

/** The Browser window in a page of its own, for another monitor. It knows no jobs and no documents. */
CorvaneLook.apply();
const el = h("section", { class: "web-alone", "data-window": "web", "aria-label": "Browser" });
document.querySelector("main")!.append(el);

function toast(text: string, isError = false): void {
  const line = h("div", { class: isError ? "toast err" : "toast", role: "status", text });
  document.querySelector(".toasts")!.append(line);
  setTimeout(() => line.remove(), isError ? 5000 : 2600);
}

await LocalApi.init(); // it finds its server, and the sign-in kept for it
const { api, apiJSON } = LocalApi;
MerroBrowser.attach({ el, toast, api, apiJSON, open: () => window.focus(), noScreen: false, device: null });
