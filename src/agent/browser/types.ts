/** What the console uses of the Browser window. */
export interface BrowserHandle {
  /** Brings a browser on the agent's server to the front. */
  show(id: string): void;
  /** This browser was opened for a source that a job can't reach. */
  forSource(id: string, source: { job: string; id: string; name: string }): void;
  /** A tab of the owner's own browser: its id, or empty. In the desktop app alone. */
  openDevice?(url: string, purpose: { name?: string; source?: unknown; setup?: unknown }): Promise<string>;
  /** A tab for a demonstration. Where the desktop app offers them. */
  showMerro?(url: string, source: { registry: string; name: string; kind: string; kind_name: string }): unknown;
}
