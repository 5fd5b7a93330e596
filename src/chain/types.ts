/** Every record of the chain of title: what a `.chain` file holds, its graph, and what queries and changes answer. */
export type * from "./records/changes";
export type * from "./records/document";
export type { EventField } from "./records/event-fields";
export type * from "./records/findings";
export type * from "./records/flow";
export type * from "./records/graph";
export type * from "./records/history";
export type * from "./records/meetings";
export type * from "./records/operations";
