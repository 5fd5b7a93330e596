/**
 * The scripts that run inside the pages the owner visits, each one text that needs nothing beside it. They are written as
 * ordinary modules in `page/`, which the app imports too, and bundled before the build by scripts/page-scripts.mjs.
 */
const SCRIPTS = import.meta.glob<string>("./page/generated/*.js", { eager: true, query: "?raw", import: "default" });

export function pageScript(name: string): string {
  const text = SCRIPTS[`./page/generated/${name}.js`];
  if (!text) throw new Error(`The page script "${name}" isn't built. Run npm run build.`);
  return text;
}
