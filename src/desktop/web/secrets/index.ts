export { type IsHidden, plainHash, plainParams, plainUrl, wayOf } from "./addresses";
export { pinNamed, secretField } from "./fields";
export { hiddenOf, keepCookie, keepMarks, keepShown, keepSought, newKnown } from "./known";
export { leaving } from "./leaving";
export { mark } from "./mark";
export { demoField, empty, emptyAll, setMadeAt } from "./requests";
export { pinSecret, secretName, secretWords } from "./words";
