export { CorvaneApiLevel } from "./api-level";
export { isGone } from "./is-gone";
export { LocalApi } from "./local";
export { forgetSettings } from "./local/reset";
export { CorvaneProject, loadCorvaneProject } from "./project";
export { ServerApi } from "./server";
export type * from "./types";
export { ApiError } from "./types";
export { CorvaneUpdateBar } from "./update-bar";
