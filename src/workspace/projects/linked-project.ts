import { fetchFile, messageOf } from "../../base";
import type { Workspace } from "../types";

const BY_ID = /^#project=(pr_[a-z0-9]{10})$/;
const BESIDE = /^#open=([^&]+\.corvane(?:\.b64\.txt)?)$/i;
/** Some hosts serve no unknown kinds of file, so the project may lie there as text. */
const AS_TEXT = /\.b64\.txt$/i;

interface Needs {
  edition: Pick<Workspace["edition"], "OFFLINE">;
  storage: Pick<Workspace["storage"], "apiJSON">;
  map: Pick<Workspace["map"], "open">;
  files: Pick<Workspace["files"], "openSystemFile">;
  toast(text: string, isError: boolean): unknown;
}

/**
 * A link to the page may name a project of its server, "…/#project=pr_…", or a project file that lies beside the page:
 * "…/#open=Howe%20Farm.corvane".
 */
export async function openLinkedProject(ws: Needs): Promise<void> {
  const [, id] = BY_ID.exec(location.hash) ?? [];
  const [, name] = BESIDE.exec(location.hash) ?? [];
  if (id && !ws.edition.OFFLINE) await openById(ws, id);
  else if (name) await openBeside(ws, name);
}

async function openById({ storage, map, toast }: Needs, id: string): Promise<void> {
  try {
    const found = await storage.apiJSON<{ map?: string }>(`project/byid?id=${encodeURIComponent(id)}`);
    if (!found.map) throw new Error("no map");
    // A reload then opens whatever was open last.
    if (await map.open(found.map)) history.replaceState(history.state, "", location.pathname + location.search);
  } catch {
    toast("Couldn't open that project: it isn't on this agent.", true);
  }
}

async function openBeside({ files, toast }: Needs, name: string): Promise<void> {
  try {
    // A "#" in a file's name would end its address. Its folders' "/" counts.
    const path = decodeURIComponent(name).replace(/[%#?]/g, encodeURIComponent);
    const address = new URL(path, location.href);
    if (!isBeside(address)) throw new Error("not beside this page");
    const answer = await fetchFile(address);
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
    const isText = AS_TEXT.test(address.pathname);
    const bytes = isText ? decoded(await answer.text()) : new Uint8Array(await answer.arrayBuffer());
    const file = decodeURIComponent(address.pathname.split("/").at(-1)!);
    files.openSystemFile({ name: file.replace(AS_TEXT, ""), bytes });
  } catch (error) {
    toast(`Couldn't open the project this page names: ${messageOf(error)}.`, true);
  }
}

/** Addresses of schemes that a browser doesn't know all have the origin "null", also those of a script or of data. */
const isBeside = ({ origin, protocol, host }: URL): boolean =>
  origin === location.origin && protocol === location.protocol && host === location.host;

const decoded = (text: string) => Uint8Array.from(atob(text.replace(/\s/g, "")), (letter) => letter.charCodeAt(0));
