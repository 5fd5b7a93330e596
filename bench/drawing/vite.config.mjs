import { compressed } from "../../scripts/page-plugins.mjs";

/** Built and compressed as Corvane's own page is. */
export default {
  logLevel: "error",
  plugins: [compressed()],
  build: {
    outDir: "../../dist/bench/drawing",
    emptyOutDir: true,
    rolldownOptions: { checks: { pluginTimings: false }, output: { minify: { codegen: { asciiOnly: true } } } },
  },
};
