// Goes before the commands whose first lines already import packages.
import { needNode, needPackages } from "./prepare.mjs";

needNode();
needPackages();
