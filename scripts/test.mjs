// npm test: installs what is missing, checks types, format and imports, builds what the tests open, and runs them all.
import { needChromium, needNode, needPackages, npm, stop } from "./prepare.mjs";

needNode();
needChromium();
needPackages();

console.log("Checking types, format and imports…");
if (!npm(["run", "--silent", "check"])) stop("The checks above failed, so no test was run.");
console.log("Building the pages that the tests open…");
if (!npm(["run", "--silent", "build"])) stop("The build failed, so no test was run.");
if (!npm(["exec", "--", "vitest", "run", ...process.argv.slice(2)])) process.exit(1);
