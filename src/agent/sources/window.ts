import { messageOf } from "../../base";
import { Dialogs } from "../../frame";
import type { DialogHandle, SectionedWindow } from "../../frame/types";
import type { Inside } from "./list";
import { SECTIONS } from "./sections";
import type { SourceDeps, SourcesOptions } from "./types";

interface Opened {
  w: SectionedWindow;
  /** At once, or as soon as the window's inside is here. */
  when(run: (inside: Inside) => unknown): void;
}

/** There is one at most. */
let opened: Opened | null = null;

/** The Sources window: every site that the agent was taught, each with its page, and the way to new ones. */
export const CorvaneSources = {
  open(deps: SourceDeps, options: SourcesOptions = {}): DialogHandle {
    if (opened) bring(opened, options);
    else opened = openWindow(deps, options);
    return opened.w.d;
  },
};

function openWindow(deps: SourceDeps, { section, id }: SourcesOptions): Opened {
  const w = Dialogs.sectioned({
    title: "Sources",
    search: "Search sources",
    sections: SECTIONS,
    start: section,
    status: true,
    show: (name) => when((inside) => inside.showSection(name)),
    find: (query) => when((inside) => inside.search(query)),
    onClose() {
      opened = null;
      when((inside) => inside.stop());
    },
  });
  const inside = import("./whole").then(({ createInside }) => createInside(w, deps));
  inside.catch((error) => w.d.setStatus(`The Sources window couldn't be loaded: ${messageOf(error)}`, true));
  const when: Opened["when"] = (run) => void inside.then(run, () => {}); // the failure is told above

  w.show(w.section());
  if (id) when((here) => here.openSource(id));
  return { w, when };
}

function bring({ w, when }: Opened, { section, id }: SourcesOptions): void {
  w.d.setDocked(false);
  if (id) when((inside) => inside.openSource(id));
  else if (SECTIONS.some((one) => one.id === section)) {
    when((inside) => inside.drop());
    w.clearSearch();
    w.show(section);
  }
}
