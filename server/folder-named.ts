import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { resolve } from "node:path";

/**
 * The folder that a setting names, also where no shell has read it: in a service's unit, or a file of settings. Where it
 * names none, as "" does there with its quotes, the answer is empty.
 */
export function folderNamed(setting = ""): string {
  if (existsSync(setting)) return resolve(setting); // a folder "~" that an earlier server made holds the firm's work
  const plain = setting.trim().replace(/^(["'])(.*)\1$/, "$2");
  return plain.trim() && resolve(plain.replace(/^~(?=[\\/]|$)/, () => homedir()));
}
