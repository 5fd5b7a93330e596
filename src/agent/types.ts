export type * from "./browser/types";
export type * from "./monitors/types";
export type * from "./progress/types";
export type * from "./reply/types";
export type * from "./sources/types";
export type * from "./speech/types";
export type * from "./words/types";
