import * as agent from "../../agent";
import * as editing from "../../editing";

/** Which of the modules that an edition may leave out came along. What a module that was left out exports is undefined. */
export function modulesHere(): { agent: boolean; browser: boolean; editing: boolean } {
  const { MerroWork, MerroBrowser } = agent as { MerroWork?: unknown; MerroBrowser?: unknown };
  const { ChainEdit } = editing as { ChainEdit?: unknown };
  return { agent: !!MerroWork, browser: !!MerroBrowser, editing: !!ChainEdit };
}
