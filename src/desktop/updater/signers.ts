/** Who signed an installer and this copy itself, asked of the system's own tools. What can't be asked isn't signed. */
import { execFile } from "node:child_process";
import { existsSync } from "node:fs";
import { posix, win32 } from "node:path";
import { promisify } from "node:util";

/** The computer that this copy runs on. */
export interface Machine {
  /** As Node.js names it: "win32", "darwin" or "linux". */
  system: string;
  /** This copy's own program. */
  executable: string;
  env: Readonly<Record<string, string | undefined>>;
  exists(path: string): boolean;
  /** Runs a tool to its end, and fails when the tool does. */
  run(tool: string, args: readonly string[], options: RunOptions): Promise<{ stdout: string; stderr: string }>;
}

interface RunOptions {
  env?: Readonly<Record<string, string | undefined>>;
  seconds: number;
}

const execute = promisify(execFile);

const thisMachine = (): Machine => ({
  system: process.platform,
  executable: process.execPath,
  env: process.env,
  exists: existsSync,
  run: (tool, args, { env = process.env, seconds }) =>
    execute(tool, args, { env: { ...env }, timeout: seconds * 1000, windowsHide: true }),
});

/**
 * Whole certificate subjects, exactly as Windows shows them, that an update may be signed by besides this copy's own
 * signer. A new signer comes in here a release before it signs one, so that the copies out there accept it.
 */
export const MORE_PUBLISHERS: readonly string[] = [];

export interface Signer {
  valid: boolean;
  subject: string;
}

/** Named by the command, never written into it: PowerShell ends a text at six kinds of quotes, all good in a folder's name. */
const FILE = "CORVANE_SIGNED_FILE";
const ASK = [
  "[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false",
  `$signature = Get-AuthenticodeSignature -LiteralPath $env:${FILE}`,
  "@{ status = [int]$signature.Status; subject = [string]$signature.SignerCertificate.Subject } | ConvertTo-Json -Compress",
].join("; ");

export async function windowsSigner(file: string, { env, run }: Machine = thisMachine()): Promise<Signer> {
  const root = env.SystemRoot || "C:\\Windows";
  const powershell = win32.join(root, "System32", "WindowsPowerShell", "v1.0", "powershell.exe");
  // Another PowerShell's modules, named by whoever started the app, would answer in place of the system's.
  const own = Object.entries(env).filter(([name]) => name.toLowerCase() !== "psmodulepath");
  try {
    const args = ["-NoProfile", "-NonInteractive", "-InputFormat", "None", "-Command", ASK];
    const { stdout } = await run(powershell, args, { env: { ...Object.fromEntries(own), [FILE]: file }, seconds: 30 });
    const { status, subject } = JSON.parse(stdout.replace(/^\uFEFF/, ""));
    if (status === 0 && typeof subject === "string" && subject !== "") return { valid: true, subject };
  } catch {
    // A PowerShell that can't run refuses.
  }
  return { valid: false, subject: "" };
}

/** Whether an update signed by this subject may be installed. Compared whole: a common name can be had by anybody. */
export const publisherOk = (subject: string, own: string | undefined): boolean =>
  subject !== "" && (subject === own || MORE_PUBLISHERS.includes(subject));

/** Whether macOS can replace this copy by an update of the same team. */
async function macSigned({ executable, run }: Machine = thisMachine()): Promise<boolean> {
  const bundle = posix.resolve(executable, "../../..");
  // The disk image can't be written, and a translocated copy isn't the one that the owner starts.
  if (!bundle.endsWith(".app") || bundle.startsWith("/Volumes/") || bundle.includes("/AppTranslocation/")) return false;
  try {
    await run("/usr/bin/codesign", ["--verify", "--deep", "--strict", bundle], { seconds: 60 });
    const { stdout, stderr } = await run("/usr/bin/codesign", ["-dv", bundle], { seconds: 60 });
    return /TeamIdentifier=[A-Z0-9]{10}\b/.test(stdout + stderr);
  } catch {
    return false;
  }
}

/**
 * Whether this copy may install an update itself, and on Windows who signed it. On Linux nothing but the feed would vouch
 * for what runs: only an unpackaged copy does, to try installing out (`checksInstall`).
 */
export async function canInstall(
  checksInstall: boolean,
  machine: Machine = thisMachine(),
): Promise<{ ok: boolean; own?: string }> {
  const { system, env, exists } = machine;
  if (system === "win32") {
    const { valid, subject } = await windowsSigner(machine.executable, machine);
    return { ok: valid, own: subject };
  }
  if (system === "darwin") return { ok: await macSigned(machine) };
  const image = env.APPIMAGE ?? "";
  return { ok: system === "linux" && checksInstall && posix.isAbsolute(image) && exists(image) };
}
