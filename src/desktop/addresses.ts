/** The maker's own places on the web. They are settings of the build; whoever publishes the app puts theirs here. */
export const ADDRESSES = {
  hub: "https://hub.corvane.example",
  /** Each agent has a name of its own below this one. */
  agents: "agents.corvane.example",
  account: "https://corvane.example/account",
  download: "https://corvane.example/download",
  viewerDownload: "https://corvane.example/viewer",
};
