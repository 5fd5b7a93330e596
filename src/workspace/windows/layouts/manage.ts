import { h } from "../../../base";
import { Dialogs, isSure } from "../../../frame";
import type { Ground } from "../../ground";
import {
  choiceOf,
  isBuiltInName,
  isSameName,
  type LayoutPreset,
  NAME_LENGTH,
  type Presets,
  type StartChoice,
} from "./presets";

/** Which layout Corvane opens with, and the user's own, to rename or delete. */
export function manageLayouts(presets: Presets, toast: Ground["toast"]): void {
  const body = h("div", { class: "layouts" });
  const draw = () => body.replaceChildren(startGroup(), ownGroup());

  function startGroup(): HTMLElement {
    const all = presets.all();
    const left = "The windows as they were left (windows of their own closed)";
    return h(
      "fieldset",
      {},
      h("legend", { class: "ui-h", text: "Open Corvane with" }),
      radio(left, !all.some(presets.starts), null),
      ...all.map((preset) =>
        radio(preset.name, presets.starts(preset), choiceOf(preset), "key" in preset ? preset.hint : undefined),
      ),
    );
  }

  const radio = (label: string, checked: boolean, choice: StartChoice, title?: string) =>
    h(
      "label",
      { class: "tick", title },
      h("input", { type: "radio", name: "layout-start", checked, onchange: () => presets.startWith(choice) }),
      label,
    );

  function ownGroup(): HTMLElement {
    const mine = presets.mine();
    const none = "None yet. Arrange the windows, then Window › Layouts › Save this layout…";
    if (!mine.length)
      return h("section", {}, h("h3", { class: "ui-h", text: "My layouts" }), h("p", { class: "hint", text: none }));
    const rows = mine.map((preset) =>
      Dialogs.ui.row({
        title: preset.name,
        desc: preset.saved ? `saved ${preset.saved}` : undefined,
        control: h(
          "span",
          { class: "layout-buttons" },
          Dialogs.ui.button("Rename…", () => rename(preset)),
          Dialogs.ui.button("Delete", () => remove(preset)),
        ),
      }),
    );
    return Dialogs.ui.group("My layouts", rows);
  }

  async function rename(preset: LayoutPreset): Promise<void> {
    const title = `Rename "${preset.name}"`;
    const value = preset.name;
    const name = await Dialogs.prompt({ title, label: "Name", value, ok: "Rename", maxLength: NAME_LENGTH });
    if (!name || name === preset.name) return;
    const others = presets.mine().filter((other) => other.name !== preset.name);
    if (isBuiltInName(name) || others.some((other) => isSameName(other.name, name))) {
      toast(`There's already a layout called "${name}".`, true);
      return;
    }
    presets.rename(preset, name);
    draw();
  }

  async function remove(preset: LayoutPreset): Promise<void> {
    const body = `The layout "${preset.name}" is deleted. The windows stay as they are.`;
    if (!(await isSure(`Delete "${preset.name}"?`, body, "Delete"))) return;
    presets.remove(preset);
    draw();
  }

  draw();
  Dialogs.open({ title: "Layouts", wide: true, body, actions: [{ label: "Done", primary: true }] });
}
