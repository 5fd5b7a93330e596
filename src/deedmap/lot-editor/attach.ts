import { CorvaneKeys } from "../../frame";
import { CorvaneUnits } from "../../geometry";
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

  return {
    get on() {
      return st.on;
    },
    get tool() {
      return st.tool;
    },
    get selection() {
      return st.sel && { ...st.sel };
    },
    get layerId() {
      return st.layerId;
    },
    get undoInfo() {
      return editor.newest("undo");
    },
    get redoInfo() {
      return editor.newest("redo");
    },
    get isHalfTyped() {
      return editor.isHalfTyped();
    },
    get hasUndrawnCalls() {
      return editor.hasUndrawn();
    },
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
    editing: (layer) => st.on && layer.id === editor.layer()?.id,
    drawLayer: editor.drawLayer,
    recordLayers: editor.recordLayers,
    undo: () => editor.restore("undo"),
    redo: () => editor.restore("redo"),
  };
}
