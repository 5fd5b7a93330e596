export { buildRecord } from "./build-record";
export { bytesText } from "./bytes";
export { desktopBridge, OWN_WINDOWS } from "./desktop-bridge";
export { type Attributes, type Child, h, svg } from "./element";
export { forget, keep, keepText, kept, keptKeys, keptText } from "./kept";
export { decimals, grouped } from "./numbers";
export { extensionOf, folderOf, joinPath, nameOf } from "./paths";
export { atRest, beginStart } from "./rest";
export { isRecord, listOf, messageOf, recordOf } from "./values";
