import { CorvaneLook, CorvaneSettings } from "../../frame";
import type { SettingsSection, SettingsWindow } from "../../frame/types";
import { LocalApi } from "../../store";
import type { Workspace } from "../context";
import { textSizeSlider } from "../page/text-size";

const KEY = "settingsSection";

/** File › Settings…: mostly what the menus set too, so each row runs their command or keeps their value. */
export function install(ws: Workspace): void {
  let open: SettingsWindow | null = null;

  ws.commands.register({
    id: "file.settings",
    label: "Settings…",
    hint: "Corvane's settings on this device",
    run(section?: string) {
      if (open) {
        if (section) open.show(section);
        return;
      }
      open = CorvaneSettings.open({
        sections: [appearance(ws), privacy(ws), about(ws)],
        start: section ?? ws.store.get(KEY, "appearance"),
        onSection: (id) => void ws.store.set(KEY, id),
        onClose() {
          open = null;
        },
      });
    },
  });
}

const appearance = (ws: Workspace): SettingsSection => ({
  id: "appearance",
  label: "Appearance",
  intro: "How Corvane looks on this device.",
  icon: "M12 3a9 9 0 1 0 0 18a9 9 0 1 0 0-18M12 3v18",
  groups: [
    {
      title: "Theme",
      rows: [
        {
          id: "theme",
          title: "Theme",
          scope: "device",
          desc: "Navy is Corvane's own look. Classic is the field book: ink on paper, with square corners.",
          control: {
            type: "seg",
            options: [
              { value: "navy", label: "Navy" },
              { value: "classic", label: "Classic" },
            ],
            get: () => (CorvaneLook.look() === "fieldbook" ? "classic" : "navy"),
            set: (theme) => ws.commands.run(`view.theme.${theme}`),
          },
        },
        {
          id: "mode",
          title: "Light or dark",
          scope: "device",
          desc: "Match Device follows this device's own setting.",
          control: {
            type: "seg",
            options: [
              { value: "light", label: "Light" },
              { value: "dark", label: "Dark" },
              { value: "system", label: "Match Device" },
            ],
            get: CorvaneLook.mode,
            set: (mode) => ws.commands.run(`view.mode.${mode}`),
          },
        },
      ],
    },
    {
      title: "Size",
      rows: [
        {
          id: "textSize",
          title: "Text size",
          scope: "device",
          desc: "The size of the words on the screen. The map's lettering keeps its size.",
          control: { type: "slider", ...textSizeSlider(ws) },
        },
      ],
    },
    {
      title: "DeedMap",
      rows: [
        {
          id: "crosshair",
          title: "Crosshair on DeedMap",
          scope: "device",
          desc: "A CAD crosshair in place of the pointer: lines across the map, with a pick box where they cross.",
          control: {
            type: "switch",
            get: () => ws.deedmap.crosshair,
            set: () => ws.commands.run("view.crosshair"),
          },
        },
      ],
    },
  ],
});

const privacy = ({ recent }: Workspace): SettingsSection => ({
  id: "privacy",
  label: "Privacy & Data",
  intro: "What Corvane keeps on this device.",
  icon: "M12 3l7 3v5c0 5-3 8-7 10c-4-2-7-5-7-10V6z",
  groups: [
    {
      title: "On this device",
      rows: [
        {
          id: "recent",
          title: "Recent projects",
          scope: "device",
          desc() {
            const { length } = recent.list();
            if (!length) return "The list under File › Open recent is empty.";
            return `The list under File › Open recent: ${length} project${length === 1 ? "" : "s"}.`;
          },
          buttons: [
            {
              label: "Clear List",
              enabled: () => recent.list().length > 0,
              run({ status }) {
                recent.clear();
                status("Cleared.");
              },
            },
          ],
        },
      ],
    },
  ],
});

function about({ build, commands }: Workspace): SettingsSection {
  const version = build.version || LocalApi.server?.version;
  return {
    id: "about",
    label: "About",
    intro: "Your version of Corvane, and help.",
    icon: "M12 3a9 9 0 1 0 0 18a9 9 0 1 0 0-18M12 11v6M12 7v.5",
    groups: [
      {
        title: "Version",
        rows: [!!version && { id: "version", title: "Corvane", control: { type: "value", text: version } }],
      },
      {
        title: "Help",
        rows: [
          {
            id: "help",
            title: "Help",
            desc: "The keyboard shortcuts.",
            buttons: [{ label: "Keyboard Shortcuts", run: () => commands.run("help.shortcuts") }],
          },
        ],
      },
    ],
  };
}
