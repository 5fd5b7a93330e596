import { messageOf } from "../../base";
import type { Workspace } from "../types";

const LINK = /^#open=([^&]+\.corvane(?:\.b64\.txt)?)$/i;
/** Some hosts serve no unknown kinds of file, so the project may lie there as text. */
const AS_TEXT = /\.b64\.txt$/i;

interface Needs {
  toast(text: string, isError: boolean): unknown;
  files: Pick<Workspace["files"], "openSystemFile">;
}

/** A link to the page may name a project file that lies beside it: "…/#open=Howe%20Farm.corvane". */
export async function openLinkedProject({ files, toast }: Needs): Promise<void> {
  const [, name] = LINK.exec(location.hash) ?? [];
  if (!name) return;
  try {
    const page = new URL(location.href);
    const address = new URL(decodeURIComponent(name), page);
    // Not by their origins: a page opened as a file has none, and a script's address has none either.
    const isBeside = address.protocol === page.protocol && address.host === page.host;
    if (!isBeside) throw new Error("not beside this page");
    const answer = await fetch(address);
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
    const isText = AS_TEXT.test(address.pathname);
    const bytes = isText ? decoded(await answer.text()) : new Uint8Array(await answer.arrayBuffer());
    const file = decodeURIComponent(address.pathname.split("/").at(-1)!);
    files.openSystemFile({ name: file.replace(AS_TEXT, ""), bytes });
  } catch (error) {
    toast(`Couldn't open the project this page names: ${messageOf(error)}.`, true);
  }
}

const decoded = (text: string) => Uint8Array.from(atob(text.replace(/\s/g, "")), (letter) => letter.charCodeAt(0));
