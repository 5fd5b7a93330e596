export type * from "./build-record";
export type * from "./desktop-bridge";
export type { Attributes, Child } from "./element";
