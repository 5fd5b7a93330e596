import { CorvaneKeys } from "../../frame";
import { CorvaneUnits } from "../../geometry";
import { live } from "../live";
import type { MapLayer } from "../types";
import { createEditor } from "./editor";
import type { LotEditorHost } from "./types";

export function attach(host: LotEditorHost) {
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
    /** A field of its panel holds what wasn't taken yet. */
    isHalfTyped: () => editor.isHalfTyped(),
    /** A deed's calls were typed that aren't drawn yet: no store has them. */
    hasUndrawnCalls: () => editor.hasUndrawn(),
  });
  return Object.assign(state, {
    commitTyping: editor.commitTyping,
    /** False when it was refused. */
    setOn: editor.setOn,
    toggle: () => editor.setOn(!st.on),
    setTool: editor.setTool,
    /** Selects a feature, in the mode's own panel. */
    select: editor.select,
    /** Forgets the map: it is being opened, or read again. */
    reset: editor.reset,
    /** The same, but whoever is drawing goes on: others changed the map meanwhile. */
    reread: editor.reread,
    /** New records of a layer got out of the way of others'. */
    followWay: editor.followWay,
    followChain: editor.followChain,
    /** The map was placed on the earth, or can be by now: places have other numbers. */
    followLocation() {
      if (st.on && st.tool !== "traverse") editor.panel(); // a description tells no places, and its calls may be being typed
    },
    pointer: editor.pointer,
    key: editor.key,
    panels: editor.panels,
    /** Whether this is the layer being edited. */
    editing: (layer: MapLayer) => st.on && layer.id === editor.layer()?.id,
    drawLayer: editor.drawLayer,
    recordLayers: editor.recordLayers,
    undo: () => editor.restore("undo"),
    redo: () => editor.restore("redo"),
  });
}
