import { access, constants, readFile, stat } from "node:fs/promises";
import { basename, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { tried } from "../tried";

const OPEN_MAX_BYTES = 512 * 1024 * 1024;
/** A larger one is fetched by an address: in a message it would stand in memory four times. */
const MOST_IN_MESSAGE = 16 * 1024 * 1024;
export const OPENED = "opened-files/";
const PROJECT_FILE = /\.corvane(?:\.zip)?$/i;

export const isProjectFile = (path: string): boolean => PROJECT_FILE.test(path);

/** The project files among a launch's arguments, seen from the folder it was launched in. */
export const projectFilesIn = (args: readonly string[], from: string): string[] =>
  args.slice(1).flatMap((argument) => {
    const isPath = typeof argument === "string" && !argument.startsWith("-") && isProjectFile(argument);
    return isPath ? [resolve(from, pathIn(argument))] : [];
  });

/** Some Linux desktops name a file by its address; another computer's stays as it is. */
const pathIn = (argument: string): string =>
  /^file:\/\//i.test(argument) ? tried(() => fileURLToPath(argument), argument) : argument;

export type OpenedMessage = { name: string } & ({ bytes: Uint8Array } | { address: string } | { error: string });

/** Project files that the system opens with the app, handed to the page one after the other. */
export function createOpenFiles(send: (message: OpenedMessage) => boolean) {
  const queue: string[] = [];
  const handed: string[] = []; // what the page may fetch, and nothing beside it
  let page = 0; // raised with each page
  let takes = false;
  let isBusy = false;

  async function flush(): Promise<void> {
    if (isBusy) return;
    isBusy = true;
    while (takes && queue.length) {
      const forPage = page;
      const message = await messageOf(queue[0]!);
      // Reading takes a while, and a page that went meanwhile opened nothing: the next one gets the file.
      if (forPage !== page) continue;
      if (!send(message)) break;
      queue.shift(); // not before: a file opened twice is asked for once
    }
    isBusy = false;
  }

  async function messageOf(path: string): Promise<OpenedMessage> {
    const name = basename(path);
    try {
      const file = await stat(path);
      if (!file.isFile()) return { name, error: "it isn't a file" };
      if (file.size > OPEN_MAX_BYTES) {
        const error = "it is larger than 512 MB, more than Corvane can open this way; open it with File › Open project";
        return { name, error };
      }
      if (file.size <= MOST_IN_MESSAGE) return { name, bytes: await readFile(path) };
      await access(path, constants.R_OK);
      return { name, address: `${OPENED}${handed.push(path) - 1}` };
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException;
      if (code === "ENOENT") return { name, error: "the file isn't there any more" };
      if (code === "EACCES" || code === "EPERM") return { name, error: "Corvane may not read it" };
      return { name, error: message || "it couldn't be read" };
    }
  }

  return {
    /** The file that such an address stands for. */
    at: (address: string): string | undefined => handed[Number(address.slice(OPENED.length))],
    /** Waits for the page, if it must; each file comes to it once. */
    open(path: string): void {
      if (!queue.includes(path)) queue.push(path);
      void flush();
    },
    /** The page that is loaded now listens. */
    pageTakes(): void {
      takes = true;
      void flush();
    },
    /** Another page is loading, which must say so itself. */
    pageLeaves(): void {
      takes = false;
      page++;
    },
  };
}
