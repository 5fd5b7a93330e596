import * as electron from "electron";
import { startApp } from "./app";

startApp(electron, process, __dirname);
