export { type IsHidden, plainHash, plainParams, plainUrl } from "./addresses";
export { pinNamed, secretField } from "./fields";
export { hiddenOf, keepCarried, keepCookie, keepMark, keepTokens, newKnown } from "./known";
export { type Leaving, leaving, wayOf } from "./leaving";
export { mark } from "./mark";
export { demoField, empty, emptyAll, redact, rescan, setMadeAt } from "./requests";
export { pinSecret, secretName, secretWords } from "./words";
