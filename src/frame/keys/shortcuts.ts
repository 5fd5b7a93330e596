/** The actions that have keys and are no menu commands. What they do is worded for the shortcuts dialog. */
export const SECTIONS = [
  "Everywhere",
  "Merro chat",
  "DeedMap",
  "Timelines",
  "Chain of Title",
  "Document Viewer",
  "Title Flow",
  "Browser",
];

export type Flag = "edit" | "typing" | "merro";
type Row = readonly [id: string, keys: readonly string[], section: string, what: string, ...flags: Flag[]];

export const ACTIONS = [
  ["app.menubar", ["F10"], "Everywhere", "The menu bar"],
  ["app.leaveFull", ["Escape"], "Everywhere", "Leave full screen"],
  ["form.save", ["Mod+Enter"], "Everywhere", "Save a form or an annotation", "edit", "typing"],
  ["chat.send", ["Enter"], "Merro chat", "Send the message (Shift+Enter: a new line)", "merro", "typing"],
  ["map.fit", ["F"], "DeedMap", "Fit the map to its layers"],
  ["map.zoomIn", ["+", "="], "DeedMap", "Zoom in"],
  ["map.zoomOut", ["-", "_"], "DeedMap", "Zoom out"],
  ["map.panLeft", ["ArrowLeft"], "DeedMap", "Pan left (a layer being positioned: move it; Shift: further, Alt: finer)"],
  ["map.panRight", ["ArrowRight"], "DeedMap", "Pan right (or move a layer being positioned)"],
  ["map.panUp", ["ArrowUp"], "DeedMap", "Pan up (or move a layer being positioned)"],
  ["map.panDown", ["ArrowDown"], "DeedMap", "Pan down (or move a layer being positioned)"],
  ["map.turnLeft", ["["], "DeedMap", "Turn a layer being positioned to the left (Shift: a whole degree)"],
  ["map.turnRight", ["]"], "DeedMap", "Turn a layer being positioned to the right"],
  ["map.finish", ["Enter"], "DeedMap", "Close a lot; end a run of lines; set a layer being positioned"],
  ["map.delete", ["Delete", "Backspace"], "DeedMap", "Delete the selected monument, line or lot", "edit"],
  ["map.cancel", ["Escape"], "DeedMap", "Cancel, then deselect (and then leave lot editing)"],
  ["map.tool.select", ["V"], "DeedMap", "Edit lots: Select", "edit"],
  ["map.tool.monument", ["M"], "DeedMap", "Edit lots: Monument", "edit"],
  ["map.tool.line", ["L"], "DeedMap", "Edit lots: Line", "edit"],
  ["map.tool.lot", ["P"], "DeedMap", "Edit lots: Lot", "edit"],
  ["map.tool.traverse", ["B"], "DeedMap", "Edit lots: Bearings", "edit"],
  ["time.back", ["ArrowLeft"], "Timelines", "Towards today (Shift: further)"],
  ["time.forward", ["ArrowRight"], "Timelines", "Into the past"],
  ["time.start", ["Home"], "Timelines", "Today"],
  ["time.end", ["End"], "Timelines", "The oldest date"],
  ["time.snap", ["M"], "Timelines", "Snap to the open document's signing date"],
  ["chain.open", ["Enter", "Space"], "Chain of Title", "Open the instrument at the timeline"],
  ["chain.zoomIn", ["+", "="], "Chain of Title", "Zoom in on the dates"],
  ["chain.zoomOut", ["-", "_"], "Chain of Title", "Zoom out on the dates"],
  ["chain.fit", ["0"], "Chain of Title", "Fit the whole chain"],
  ["doc.cancel", ["Escape"], "Document Viewer", "Stop marking", "edit"],
  ["flow.zoomIn", ["+", "="], "Title Flow", "Zoom in"],
  ["flow.zoomOut", ["-", "_"], "Title Flow", "Zoom out"],
  ["flow.fit", ["0"], "Title Flow", "Fit every sheet"],
  ["flow.next", ["ArrowDown"], "Title Flow", "The next deed"],
  ["flow.prev", ["ArrowUp"], "Title Flow", "The deed before"],
  ["flow.cancel", ["Escape"], "Title Flow", "Let go of a pinned name"],
] as const satisfies readonly Row[];

/** What a key is asked for by. Undo and Redo are commands, and their keys are told outside the menus too. */
export type KeyId = (typeof ACTIONS)[number][0] | "edit.undo" | "edit.redo";
