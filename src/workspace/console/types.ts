/** What the workspace asks of the agent's console. Null where there is none. */
export interface Console {
  /** The open project was read again. */
  progressTick(): void;
  /** Another project is open: the chat goes on with its conversation. */
  followProjectChat(): void;
  /** This copy of the page is too old for the agent's server. */
  merroTooOld(): void;
}
