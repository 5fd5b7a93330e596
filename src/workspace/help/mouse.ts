interface Gesture {
  section: string;
  gesture: string;
  does: string;
  /** Only where a chain can be changed by hand. */
  edits?: true;
}

const row = (section: string, gesture: string, does: string): Gesture => ({ section, gesture, does });

/** What the mouse does, listed beside each window's keys. It is nobody's to change. */
export const MOUSE: readonly Gesture[] = [
  row("DeedMap", "Scroll", "Zoom"),
  row("DeedMap", "Drag", "Pan"),
  row("Chain of Title", "Click a dot", "Select it and open its document"),
  { ...row("Chain of Title", "Double-click a lot", "Record an instrument on it there"), edits: true },
  row("Chain of Title", "Right-click", "What can be done to it"),
  { ...row("Document Viewer", "Drag over words", "Mark them (with the pen on)"), edits: true },
  { ...row("Document Viewer", "Right-click a highlight", "Change or delete it"), edits: true },
  row("Title Flow", "Scroll", "Zoom at the pointer"),
  row("Title Flow", "Drag, either button (Shift + scroll: sideways)", "Pan"),
  row("Title Flow", "Double-click a sheet", "Its last sale, its lot on the map"),
];
