import { Chain } from "../../../chain";
import { Dialogs, isSure } from "../../../frame";
import type { WindowManager } from "../../../frame/types";
import type { Ground } from "../../ground";
import { isBuiltInName, isSameName, type LayoutPreset, NAME_LENGTH, type Presets } from "./presets";

type Manager = Pick<WindowManager, "canPop" | "snapshot">;

/** Keeps the windows as they stand now as a layout of the user's own. */
export async function saveLayout(presets: Presets, manager: Manager, toast: Ground["toast"]): Promise<void> {
  const own = manager.canPop ? ", with any window of its own on its monitor" : "";
  const name = await Dialogs.prompt({
    title: "Save this layout",
    label: "Name",
    ok: "Save",
    maxLength: NAME_LENGTH,
    hint: `Window › Layouts puts the windows back like this${own}.`,
  });
  if (!name) return;
  if (isBuiltInName(name)) {
    toast(`"${name}" is a built-in layout's name. Choose another name.`, true);
    return;
  }
  const saved = presets.mine();
  const old = saved.find((preset) => isSameName(preset.name, name));
  if (old && !(await asksToReplace(old.name))) return;
  const today = Chain.keyToDate(Chain.todayKey(), "day");
  const preset: LayoutPreset = { name: old?.name ?? name, layout: manager.snapshot(), saved: today };
  if (!presets.keepMine(old ? saved.map((one) => (one === old ? preset : one)) : [...saved, preset])) {
    toast("Corvane couldn't keep the layout here (this browser's storage is off or full).", true);
    return;
  }
  toast(`Saved the layout "${preset.name}". Window › Layouts puts the windows back like this.`);
}

const asksToReplace = (name: string): Promise<boolean> =>
  isSure(`Replace "${name}"?`, `You already have a layout called "${name}". Replace it with this one?`, "Replace");
