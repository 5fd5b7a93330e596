import { keepText, keptKeys, ofTab } from "../../base";
import { ServerApi } from "../server";
import { closeDatabase, DATABASE } from "./object-store";
import { emptyMemory } from "./page-files";

/** Deletes this browser's files and Corvane's own settings. The access token stays. */
export async function reset(): Promise<void> {
  // The projects open through the shell are the agent's server's; those on this computer were never in sight.
  if (!ServerApi.viaShell) await deleteFiles();
  emptyMemory();
  forgetSettings();
}

export function forgetSettings(): void {
  for (const key of keptKeys()) {
    if (/^corvane\.(next|dm)\./.test(key)) for (const where of [undefined, ofTab]) keepText(key, null, where);
  }
}

function deleteFiles(): Promise<void> {
  closeDatabase();
  return new Promise((resolve) => {
    try {
      const request = indexedDB.deleteDatabase(DATABASE);
      request.onsuccess = request.onerror = request.onblocked = () => resolve();
    } catch {
      resolve(); // no object store here, so nothing in it
    }
  });
}
