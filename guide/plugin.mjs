// Puts the printed guide where Help looks for it.
import { readFileSync } from "node:fs";
import { join } from "node:path";

const GUIDE_NAME = "Corvane-Manual-Editor-Guide.pdf";
export const GUIDE = join(import.meta.dirname, GUIDE_NAME);

/** Beside a served page; an offline copy carries it as text inside itself. */
export function guide({ offline }) {
  return {
    name: "corvane:guide",
    transformIndexHtml: {
      order: "post",
      handler() {
        const attrs = { type: "text/plain", id: "asset-guide" };
        return offline ? [{ tag: "script", attrs, children: readFileSync(GUIDE, "base64"), injectTo: "body" }] : [];
      },
    },
    generateBundle() {
      if (!offline) this.emitFile({ type: "asset", fileName: `guide/${GUIDE_NAME}`, source: readFileSync(GUIDE) });
    },
  };
}
