/*
 * Keeps the layer panel in step with the open document by rebuilding it rather than patching it. A
 * rebuild throws away the focused control and the button an open menu hangs on, so both are found
 * again by layer id and `data-dm` name. `menu` is the only state held here: `openMenu` sets it,
 * and `forgetMenu`, handed to the popover as its `closed` callback, empties it. Selection and
 * pending questions live in `st`, where the row and menu builders read them.
 */
import { h } from "../../../base";
import { isTextBox } from "../../../frame";
import type { MapContext } from "../../context";
import { hasAgent } from "../../format";
import type { LayerList } from "../../parts";
import type { MapLayer } from "../../types";
import { goOnIn, keepTyped } from "../typing";
import { layerBar } from "./bar";
import { emptyCard } from "./empty";
import { fillLayerMenu } from "./menu";
import { attachMenuKeys, itemsOf } from "./menu-keys";
import { trayCards } from "./tray";

/** The layer list and each layer's ⋯ menu, the tray of unplaced layers, and the card that covers an empty map. */
export function create(map: MapContext) {
  const { st, els, deps } = map;
  let menu: { id: string; box: HTMLElement } | null = null;

  function render(): void {
    // The host hears of the change in a later task, when this render is done, and also when the
    // panel is hidden and the next line returns.
    setTimeout(() => deps.onLayersChange?.());
    if (els.side.hidden && !menu) return; // made when it is shown
    // Has to come before the rows are replaced, since it reads which control has the focus now.
    keepFocus();
    const layers = st.doc?.layers ?? [];
    els.layerCount.textContent = layers.length ? String(layers.length) : "";
    // The document lists layers from the bottom up and the panel from the top down. Reversing
    // comes after the mapping so that `index` stays the place in the document, on which a layer's
    // colour may depend.
    const bars = layers.map((layer, index) => layerBar(map, layer, index)).reverse();
    // All at once, so that the list stays scrolled where it was.
    els.layers.replaceChildren(...(st.doc && !bars.length ? [h("p", { class: "dm-note", text: noLayers() })] : bars));
    syncLayerMenu();
  }

  function noLayers(): string {
    if (!st.writable) return "No layers.";
    return hasAgent(deps)
      ? "No layers yet. Use Add layer, drop files here, or ask Merro."
      : "No layers yet. Use Add layer, or drop files here.";
  }

  /** Someone on an eye or a lock keeps their place through every save. */
  function keepFocus(): void {
    const control = activeElement();
    const action = control?.dataset.dm;
    const id = control?.closest<HTMLElement>("[data-layer]")?.dataset.layer;
    if (!control || !action || !id || !els.layers.contains(control)) return;
    setTimeout(() => {
      const now = activeElement();
      // If the focus has meanwhile gone to another live element, it is left there. Only a focus
      // that fell back to the body is restored.
      if (now?.isConnected && now !== now.ownerDocument.body) return;
      // Searches the new rows by id, because the control noted above is no longer in the page.
      const find = (name: string) => barOf(id)?.querySelector<HTMLElement>(`[data-dm="${name}"]`);
      // The question under a bar goes with its answer.
      const same = find(action) ?? find("unlock") ?? find("position");
      same?.focus({ preventScroll: true }); // does nothing on a disabled one
    });
  }

  const activeElement = () => els.root.ownerDocument.activeElement as HTMLElement | null;
  // Comparing ids in code, not in a selector, means an id with quotes or brackets needs no
  // escaping.
  const barOf = (id: string) =>
    [...els.layers.children].find((bar) => (bar as HTMLElement).dataset.layer === id) as HTMLElement | undefined;
  const moreOf = (id: string) => barOf(id)?.querySelector<HTMLElement>("[data-dm=more]");

  // Opens the ⋯ menu of a layer and selects that layer first, so that the inspector shows the same
  // one. Without `focus` the box itself takes the focus; the arrow keys ask for the first or last
  // item instead.
  function openMenu(layer: MapLayer, focus?: "first" | "last"): void {
    map.popovers.close();
    if (!layer || !st.doc) return;
    // A half-confirmed removal of another layer is dropped. One of this layer survives only if the
    // layer was already selected.
    if (st.pendingDelete !== layer.id) st.pendingDelete = null;
    if (st.sel?.layer !== layer.id) {
      st.sel = { layer: layer.id, kind: "layer" };
      st.pendingDelete = null;
      render();
      map.inspector.render();
      map.draw();
    }
    // Looked up only now, because the render above may have replaced the button.
    const more = moreOf(layer.id);
    if (!more) return;
    const box = h("div", { class: "dm-menu dm-layer-menu", role: "dialog", tabindex: "-1", "data-layer": layer.id });
    fillLayerMenu(map, box, layer);
    attachMenuKeys(box, () => closeMenu(true));
    box.addEventListener("focusout", ({ relatedTarget }) => {
      const to = relatedTarget as Node | null;
      // A null target, as when the window loses focus, closes nothing. Moving to the layer's own ⋯
      // button doesn't either, since that button belongs to the menu.
      if (to && !box.contains(to) && !moreOf(layer.id)?.contains(to)) closeMenu();
    });
    map.popovers.open(more, box, { focus: false, flip: true, closed: forgetMenu });
    // Set after closing the old popover and opening the new one, as `forgetMenu` empties this
    // whenever it runs.
    menu = { id: layer.id, box };
    more.setAttribute("aria-expanded", "true");
    const items = itemsOf(box);
    const first = focus === "first" ? items[0] : focus === "last" ? items.at(-1) : box;
    first?.focus({ preventScroll: true });
  }

  function forgetMenu(): void {
    // Finds the button by id, since the one the menu was opened from may have been replaced since.
    if (menu) moreOf(menu.id)?.setAttribute("aria-expanded", "false");
    menu = null;
  }

  function closeMenu(focus = false): void {
    // Taken before closing, because `forgetMenu` empties `menu` and the way back to the button
    // would be lost.
    const more = menu && moreOf(menu.id);
    if (menu) map.popovers.close();
    if (focus) more?.focus({ preventScroll: true });
  }

  /** The list was made anew under an open menu: it goes on as it was, telling what is so now. */
  function syncLayerMenu(): void {
    if (!menu) return;
    const { id, box } = menu;
    const layer = map.layerById(id);
    const more = moreOf(id);
    // With the layer or its row gone, the menu has nothing left to describe or hang on.
    if (!layer || !more) {
      map.popovers.close();
      return;
    }
    // A newly built row says "false" here, whatever the old one said.
    more.setAttribute("aria-expanded", "true");
    map.popovers.place(more);
    // Refilling the menu would replace the slider under the pointer and break off the drag.
    if (box.querySelector("input[type=range]:active")) return; // it is being dragged
    const control = activeElement();
    const inside = !!control && box.contains(control);
    // Noted before the refill, while the old items still exist; -1 when the focus isn't on an
    // item.
    const place = control ? itemsOf(box).indexOf(control) : -1;
    const { scrollTop } = box;
    const controls = () => [...box.querySelectorAll<HTMLElement>("a, button, input")];
    const sameAs = (before: HTMLElement) => controls().find((now) => spokenAs(now) === spokenAs(before));
    const typed = controls().filter(isTextBox);
    if (inside) box.focus({ preventScroll: true }); // the focus never leaves the menu
    fillLayerMenu(map, box, layer);
    box.scrollTop = scrollTop;
    // The text boxes are new elements now. Each is paired with its predecessor, so that what was
    // being typed can go over to it.
    for (const before of typed) {
      const again = sameAs(before);
      if (isTextBox(again)) keepTyped(again, before);
    }
    if (inside && control !== box) {
      const items = itemsOf(box);
      // When the same control is gone, the item now at its place is used, or the last one: place 5
      // among 4 items gives the fourth. A place of -1 finds nothing, and the box keeps the focus.
      const next = sameAs(control) ?? items[Math.min(place, items.length - 1)];
      if (next && !next.matches(":disabled")) goOnIn(next, control);
    }
    // Placed once more, as the refilled menu may have another height.
    map.popovers.place();
  }

  function renderTray(): void {
    const cards = trayCards(map);
    els.tray.hidden = !cards.length;
    els.tray.replaceChildren(...cards);
  }

  function renderEmpty(): void {
    els.root.classList.toggle("dm-no-map", !st.doc);
    els.empty.hidden = !!st.doc;
    // Emptying this when a map opens disconnects the card, which is how its pending list of recent
    // maps knows to stop.
    els.empty.replaceChildren(...(st.doc ? [] : [emptyCard(map)]));
  }

  // Scrolls just far enough: a bar cut off by 20 pixels at the top moves the list by 20, and one
  // in full view doesn't move it.
  function reveal(id: string): void {
    const bar = barOf(id)?.getBoundingClientRect();
    const list = els.layers.getBoundingClientRect();
    if (!bar) return;
    if (bar.top < list.top) els.layers.scrollTop -= list.top - bar.top;
    else if (bar.bottom > list.bottom) els.layers.scrollTop += bar.bottom - list.bottom;
  }

  // The menu hangs on a button that scrolls with the list, so it has to be placed again.
  els.layers.addEventListener("scroll", () => menu && map.popovers.place());
  // Listening on the list and not on the buttons keeps this working through every rebuild.
  els.layers.addEventListener("keydown", (event) => {
    const more = (event.target as HTMLElement).closest("[data-dm=more]");
    const focus = event.key === "ArrowDown" ? "first" : event.key === "ArrowUp" ? "last" : null;
    if (!more || !focus || event.altKey || event.ctrlKey || event.metaKey) return;
    // Otherwise the arrow key would scroll the list as well.
    event.preventDefault();
    event.stopPropagation();
    const layer = map.layerById(more.closest<HTMLElement>("[data-layer]")?.dataset.layer);
    if (layer) openMenu(layer, focus);
  });

  return {
    render,
    renderTray,
    renderEmpty,
    openMenu,
    closeMenu,
    reveal,
  } satisfies LayerList;
}

/** What tells a control from its neighbours, also once it has been made anew. */
const spokenAs = (control: HTMLElement) =>
  control.dataset.dm ?? control.getAttribute("aria-label") ?? control.textContent ?? "";
