import { counted, h, messageOf } from "../../../base";
import type { MapContext } from "../../context";
import { hasAgent } from "../../format";
import { entryButton } from "../entry";

/** The project's maps, and a form that starts another. */
export function openMaps(map: MapContext): void {
  const { st, els } = map;
  const list = h("div", { class: "dm-list" }, h("p", { class: "dm-note", text: "Loading…" }));
  const title = h("input", {
    class: "field",
    name: "title",
    placeholder: "New map title, e.g. Parcel 12-034",
    "aria-label": "New map title",
    required: true,
    maxlength: 120,
  });
  const panel = h(
    "div",
    { class: "dm-menu" },
    h("h2", { class: "dm-menu-heading", text: "Projects" }),
    list,
    h("hr"),
    h(
      "form",
      { class: "dm-new-map", "data-dm-form": "new" },
      title,
      h("button", { class: "btn primary", text: "Create" }),
    ),
  );
  map.popovers.open(els.mapBtn, panel);
  void map.changes.listMaps().then((maps) => {
    list.replaceChildren(
      ...maps.map(({ path, title, layers, writable }) =>
        entryButton(
          { "data-dm-open": path, "aria-current": path === st.path && "true" },
          title,
          counted(layers, "layer") + (writable ? "" : " · read only"),
        ),
      ),
    );
    if (!maps.length) list.append(h("p", { class: "dm-note", text: "No projects yet." }));
    map.popovers.place(); // it has grown
  });
}

export async function createMap(map: MapContext, form: HTMLFormElement): Promise<void> {
  const { deps } = map;
  const title = form.querySelector("input")!.value.trim();
  const create = form.querySelector("button")!;
  if (!title || create.disabled) return;
  create.disabled = true; // a second Enter mustn't make a second map
  try {
    const { path } = await deps.apiJSON<{ path: string }>("deedmaps", { method: "POST", json: { title } });
    if (form.isConnected) map.popovers.close();
    if (!(await map.opening.open(path))) return; // which has said why
    const agent = hasAgent(deps);
    deps.toast(agent ? "Map created. Add layers, or ask Merro to fill it." : "Map created. Add layers to it.");
  } catch (error) {
    create.disabled = false;
    deps.toast(`Could not create the map: ${messageOf(error)}`, true);
  }
}
