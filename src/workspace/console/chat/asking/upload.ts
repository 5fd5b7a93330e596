import { messageOf } from "../../../../base";
import type { Attachment, ConsoleHost } from "../../types";

/** Files on their way to the agent, one after the other. */
export function createUploads(
  { storage, toast }: Pick<ConsoleHost, "storage" | "toast">,
  stays: () => Promise<void> = async () => {},
) {
  async function upload(files: readonly File[], signal?: AbortSignal): Promise<Attachment[]> {
    const taken: Attachment[] = [];
    for (const file of files) {
      const { name, size, path } = await storage.apiJSON<Attachment>(`upload?name=${encodeURIComponent(file.name)}`, {
        method: "POST",
        headers: { "Content-Type": "application/octet-stream" },
        body: file,
        signal,
      });
      taken.push({ name, size, path });
    }
    return taken;
  }

  /** The same, going on without a file that can't be sent. `refused` says why each such wasn't. */
  async function uploadAll(files: readonly File[], signal: AbortSignal) {
    const taken: Attachment[] = [];
    const refused: string[] = [];
    for (const file of files) {
      if (signal.aborted) break;
      try {
        taken.push(...(await upload([file], signal)));
      } catch (error) {
        if (signal.aborted) break;
        await stays();
        toast(`Couldn't upload ${file.name}: ${messageOf(error)}`, true);
        refused.push(`${file.name} wasn't sent: ${messageOf(error)}`);
      }
    }
    return { taken, refused };
  }

  return { upload, uploadAll };
}
