import { together } from "../../base";
import { CorvaneRealms } from "../../frame";
import type { MapContext } from "../context";

/** Files dropped on the map become layers. */
export function install(map: MapContext): void {
  const { st, els } = map;
  let entered = 0; // a drag enters an element inside before it leaves the one around it

  const pointFiles = els.pointPicker.accept.split(",");
  const isPointFile = (name: string) => pointFiles.some((ending) => name.toLowerCase().endsWith(ending));

  function count(now: number): void {
    entered = now;
    els.drop.hidden = !now;
  }

  els.stage.addEventListener("dragenter", (event) => {
    if (!st.doc || !st.writable || !event.dataTransfer?.types.includes("Files")) return;
    take(event);
    count(entered + 1);
  });
  els.stage.addEventListener("dragover", (event) => {
    if (entered) take(event);
  });
  els.stage.addEventListener("dragleave", (event) => {
    event.stopPropagation();
    count(Math.max(0, entered - 1));
  });
  // A project file is taken before it gets here. The map's own turn comes first all the same.
  CorvaneRealms.on("drop", () => setTimeout(count, 0, 0), true);

  els.stage.addEventListener("drop", (event) => {
    if (!entered) return;
    take(event);
    count(0);
    const files = [...(event.dataTransfer?.files ?? [])];
    const [points, ...later] = files.filter(({ name }) => isPointFile(name));
    const others = files.filter(({ name }) => !isPointFile(name));
    if (others.length) void map.loading.uploadFiles(others);
    if (points) void map.points.importPoints(points);
    if (later.length) {
      const names = together(later.map(({ name }) => name));
      map.deps.toast(`Point files are added one at a time. Add ${names} after this one.`, true);
    }
  });
}

function take(event: DragEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
