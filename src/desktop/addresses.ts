/** The maker's own places on the web. They are settings of the build; whoever publishes the app puts theirs here. */
export const ADDRESSES = {
  hub: "https://hub.corvane.example",
  /** Each agent has a name of its own below this one. */
  agents: "agents.corvane.example",
  /** Where new versions of the app lie. */
  updates: "https://updates.corvane.example",
  /** The Ed25519 public key, as PEM, that the feed must be signed with; null reads it unsigned. */
  feedKey: null as string | null,
  account: "https://corvane.example/account",
  download: "https://corvane.example/download",
  viewerDownload: "https://corvane.example/viewer",
};
