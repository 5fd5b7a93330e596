export { createElements } from "./elements";
export { createConsole } from "./front";
