import { CorvaneKeys } from "../../frame";
import { CorvaneUnits } from "../../geometry";
import { live } from "../live";
import type { MapLayer } from "../types";
import { createEditor } from "./editor";
import type { LotEditor, LotEditorHost } from "./types";

export function attach(host: LotEditorHost): LotEditor {
  const editor = createEditor(host);
  const { st } = editor;
  editor.keyTips();
  CorvaneKeys.onChange(editor.keyTips);
  CorvaneUnits.onChange(() => {
    if (st.on) editor.panel();
  });

  const state = live({
    on: () => st.on,
    tool: () => st.tool,
    selection: () => st.sel && { ...st.sel },
    layerId: () => st.layerId,
    undoInfo: () => editor.newest("undo"),
    redoInfo: () => editor.newest("redo"),
    isHalfTyped: () => editor.isHalfTyped(),
    hasUndrawnCalls: () => editor.hasUndrawn(),
  });
  return Object.assign(state, {
    commitTyping: editor.commitTyping,
    setOn: editor.setOn,
    toggle: () => editor.setOn(!st.on),
    setTool: editor.setTool,
    select: editor.select,
    reset: editor.reset,
    reread: editor.reread,
    followWay: editor.followWay,
    followChain: editor.followChain,
    followLocation() {
      if (st.on && st.tool !== "traverse") editor.panel(); // a description tells no places, and its calls may be being typed
    },
    pointer: editor.pointer,
    key: editor.key,
    panels: editor.panels,
    editing: (layer: MapLayer) => st.on && layer.id === editor.layer()?.id,
    drawLayer: editor.drawLayer,
    recordLayers: editor.recordLayers,
    undo: () => editor.restore("undo"),
    redo: () => editor.restore("redo"),
  });
}
