import type { MapContext } from "../../context";
import { remember } from "../../document/memory";
import type { Popovers } from "../../parts";
import { actionsOf } from "./actions";
import { createMap } from "./maps";
import { installPanel } from "./panel";
import { openUnits } from "./units";

/** The panels that open beside the map window's buttons, and the one place where its controls are heard. */
export function create(map: MapContext) {
  const { st, els } = map;
  const actions = actionsOf(map);

  function toggleSide(on = els.sideBtn.getAttribute("aria-pressed") !== "true"): void {
    els.sideBtn.setAttribute("aria-pressed", String(on));
    els.side.hidden = !on;
    if (on) map.layerList.render();
    remember("side", on);
    map.draw();
  }

  function click(event: MouseEvent): void {
    const target = event.target as Element;
    const control = target.closest<HTMLElement>("[data-dm-open], [data-dm-basemap], [data-dm-merro], [data-dm]");
    if (!control || control.matches(":disabled, [aria-disabled=true]")) return;
    const { dm, dmOpen, dmBasemap, dmMerro, name } = control.dataset;
    if (dmOpen !== undefined) {
      map.popovers.close();
      void map.opening.open(dmOpen);
    } else if (dmBasemap !== undefined) {
      map.popovers.close();
      map.loading.addBasemap(dmBasemap);
    } else if (dmMerro !== undefined) {
      map.popovers.close();
      void map.loading.addFromMerro(dmMerro, name ?? dmMerro);
    } else act(dm!, control, event);
  }

  function act(name: string, control: HTMLElement, event: MouseEvent): void {
    const action = actions.get(name);
    if (!action || (action.changes && !st.writable)) return;
    if (action.answers && event.detail > 1) return;
    const layer = layerOf(control);
    if (!layer && !action.window) return;
    if (action.moves && !map.placing.isMovable(layer!)) return;
    if (action.menu && els.pop.contains(control)) map.layerList.closeMenu(action.menu === "back");
    action.run(layer!, event);
  }

  const layerOf = (control: Element) => map.layerById(control.closest<HTMLElement>("[data-layer]")?.dataset.layer);

  function change({ target }: Event): void {
    const control = target as HTMLInputElement;
    if (control === els.filePicker || control === els.pointPicker) {
      const files = [...(control.files ?? [])];
      control.value = ""; // the same file can be chosen again
      if (control === els.filePicker && files.length) void map.loading.uploadFiles(files);
      if (control === els.pointPicker && files[0]) void map.points.importPoints(files[0]);
      return;
    }
    const layer = layerOf(control);
    if (!layer) return;
    if (control.dataset.dm === "vis") {
      layer.visible = control.checked;
      if (st.writable) map.saving.changed();
      else map.renderAll(); // for the eye alone
    } else if (control.dataset.dm === "opacity") map.saving.changed();
  }

  function input({ target }: Event): void {
    const control = target as HTMLInputElement;
    const { dm } = control.dataset;
    if (dm === "opacity") {
      const layer = layerOf(control);
      if (!layer || !st.writable) return;
      layer.opacity = Number(control.value);
      map.draw();
    } else if (dm === "e" || dm === "n" || dm === "rotation" || dm === "scale") map.placing.type(dm, control.value);
  }

  function submit(event: SubmitEvent): void {
    const form = event.target as HTMLFormElement;
    if (form.dataset.dmForm !== "new") return;
    event.preventDefault();
    void createMap(map, form);
  }

  /** Last of all: whatever else the key could cancel inside the window goes first. */
  function keydown(event: KeyboardEvent): void {
    if (event.key === "Escape" && !els.pop.hidden && !event.defaultPrevented) {
      event.preventDefault();
      event.stopPropagation();
      map.popovers.close();
    } else if (els.pop.contains(event.target as Node)) moveInList(event);
  }

  /** The arrow keys go through a panel's entries, as in any menu. */
  function moveInList(event: KeyboardEvent): void {
    const step = event.key === "ArrowDown" ? 1 : event.key === "ArrowUp" ? -1 : 0;
    const target = event.target as HTMLElement;
    const entries = [...els.pop.querySelectorAll<HTMLElement>(".dm-entry")];
    if (!step || !entries.length || event.defaultPrevented || target.matches("select")) return;
    event.preventDefault();
    const at = entries.indexOf(target);
    entries.at(at < 0 ? (step > 0 ? 0 : -1) : (at + step) % entries.length)?.focus();
  }

  els.root.addEventListener("click", click);
  els.root.addEventListener("change", change);
  els.root.addEventListener("input", input);
  els.root.addEventListener("submit", submit);
  els.root.addEventListener("keydown", keydown);

  return { ...installPanel(map), openUnits: () => openUnits(map), toggleSide } satisfies Popovers;
}
