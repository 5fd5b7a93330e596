import { CorvaneSettings } from "../../frame";
import type { SettingsWindow } from "../../frame/types";
import type { Workspace } from "../types";

const KEY = "settingsSection";

/** File › Settings…: its sections. Their rows are added beside what they set. */
export function offerSettings({ settings, commands }: Pick<Workspace, "settings" | "commands">): void {
  settings.section({
    id: "appearance",
    order: 20,
    label: "Appearance",
    intro: "How Corvane looks on this device.",
    icon: "M12 3a9 9 0 1 0 0 18a9 9 0 1 0 0-18M12 3v18",
    groups: ["Theme", "Size", "DeedMap"],
  });
  settings.section({
    id: "privacy",
    order: 60,
    label: "Privacy & Data",
    intro: "What Corvane keeps on this device.",
    icon: "M12 3l7 3v5c0 5-3 8-7 10c-4-2-7-5-7-10V6z",
    groups: ["On this device"],
  });
  settings.section({
    id: "about",
    order: 80,
    label: "About",
    intro: "Your version of Corvane, and help.",
    icon: "M12 3a9 9 0 1 0 0 18a9 9 0 1 0 0-18M12 11v6M12 7v.5",
    groups: ["Version", "Help"],
  });

  let open: SettingsWindow | null = null;
  commands.register({
    id: "file.settings",
    label: "Settings…",
    hint: "Corvane's settings on this device",
    run(section?: string) {
      if (open) {
        if (section) open.show(section);
        return;
      }
      open = CorvaneSettings.open({
        sections: settings.sections(),
        start: section ?? settings.get(KEY, "appearance"),
        onSection: (id) => void settings.set(KEY, id),
        onClose() {
          open = null;
        },
      });
    },
  });
}
