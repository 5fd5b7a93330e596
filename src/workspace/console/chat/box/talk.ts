import { CorvaneSpeech } from "../../../../agent/replies";
import { fetchFile } from "../../../../base";
import type { Later } from "../../context";
import type { ConsoleHost } from "../../types";

const KEYS = "Mod+Shift+Space";
const MANIFEST = "vendor/whisper/manifest.json";

/** The microphone in the message box, and its command. */
export function offerTalk(host: ConsoleHost, later: Later<"log">): void {
  const { chat, commands, toast, storage, edition } = host;
  const microphone = CorvaneSpeech.attach({
    button: chat.talk,
    input: chat.input,
    toast,
    keys: commands.shortcutLabel(KEYS),
    available: isHere(),
  });

  async function isHere(): Promise<boolean> {
    const { server } = await storage.init();
    const records = !!navigator.mediaDevices && "MediaRecorder" in window && "Worker" in window;
    if (!server || !edition.MERRO || edition.DESKTOP || !records) return false; // the app lets no page record
    return (await fetchFile(MANIFEST, { cache: "no-store" })).status === 200;
  }

  commands.register({
    id: "merro.talk",
    label: "Talk to Merro",
    shortcut: KEYS,
    keySection: "Merro chat",
    keyWhat: "Talk to Merro (again to stop)",
    hint: "Talk instead of typing: press again to stop, and what you said goes in the message box",
    enabled: () => microphone.shown,
    run() {
      later().log.chatBar.setShown(true);
      microphone.toggle();
    },
  });
}
