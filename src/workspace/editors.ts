/** Changes to the chain of title by hand. Null where an edition has none of it. */
export interface Editors {
  readonly chain: {
    /** A change is being saved. */
    readonly busy: boolean;
    /** Clears Undo and Redo. */
    forget(): void;
  };
  readonly annotations: {
    /** Closes the annotation's card. */
    close(): void;
  } | null;
}
