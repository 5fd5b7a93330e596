// Goes before the commands whose first lines already import packages. Those that somebody installed by hand stay as they are.
import { existsSync } from "node:fs";
import { join } from "node:path";
import { needNode, needPackages, ROOT } from "./prepare.mjs";

needNode();
const packages = join(ROOT, "node_modules");
if (!existsSync(packages) || existsSync(join(packages, ".corvane-installed"))) needPackages();
