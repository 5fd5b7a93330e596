export { type IsHidden, plainHash, plainParams, plainUrl } from "./addresses";
export { pinNamed, secretField } from "./fields";
export { mark } from "./mark";
export { demoField, hiddenOf, redact, rescan, setMadeAt } from "./requests";
export { pinSecret, secretName, secretWords } from "./words";
