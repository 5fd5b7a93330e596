import { webcrypto } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { OwnFiles } from "../shell/own-files";
import type { Host, Platform } from "../types";

const { subtle } = webcrypto;
const NAME = "device.key";
const PAIR = { name: "ECDSA", namedCurve: "P-256" };

/** What this device proves itself with. Its private key signs, and can't be read out. */
export interface DeviceKey {
  id: string;
  pub: string;
  key: webcrypto.CryptoKey;
  made: string;
}

interface Stored {
  v: 1;
  pkcs8: string;
  pub: string;
  made: string;
}

const encode = (bytes: ArrayBuffer): string => Buffer.from(bytes).toString("base64url");

/** Reads this device's key, or makes it on the first start. Throws where none can be had this time. */
export async function loadDevice(
  { safeStorage }: Pick<Platform, "safeStorage">,
  { folder, writeOwn }: Pick<OwnFiles, "folder" | "writeOwn">,
  platform: Host["platform"],
): Promise<DeviceKey> {
  const sealing = await sealingBy(safeStorage, platform);
  const stored = await storedIn(join(folder, NAME), sealing);
  if (stored) {
    const device = await deviceOf(stored).catch(() => null);
    if (device) return device;
  }
  const pair = await subtle.generateKey(PAIR, true, ["sign", "verify"]);
  const made: Stored = {
    v: 1,
    pkcs8: encode(await subtle.exportKey("pkcs8", pair.privateKey)),
    pub: encode(await subtle.exportKey("raw", pair.publicKey)),
    made: new Date().toISOString(),
  };
  await writeOwn(NAME, await sealing.seal(JSON.stringify(made)));
  return deviceOf(made);
}

interface Sealing {
  seal(text: string): Promise<Buffer>;
  open(bytes: Buffer): Promise<string>;
}

/** The system's key store. Without a keyring Linux only obscures: the file is its owner's alone, as such keys are kept. */
async function sealingBy(store: Platform["safeStorage"], platform: Host["platform"]): Promise<Sealing> {
  if (await store.isAsyncEncryptionAvailable()) {
    return {
      seal: (text) => store.encryptStringAsync(text),
      // A key that was sealed before this system had a keyring opens as it was sealed.
      open: (bytes) =>
        store.decryptStringAsync(bytes).then(
          ({ result }) => result,
          () => store.decryptString(bytes),
        ),
    };
  }
  if (platform === "linux") store.setUsePlainTextEncryption?.(true);
  return { seal: async (text) => store.encryptString(text), open: async (bytes) => store.decryptString(bytes) };
}

/** Null where there is no key, or another device's. A disk that can't be read now is no reason for a new identity. */
async function storedIn(path: string, sealing: Sealing): Promise<Stored | null> {
  let bytes: Buffer;
  try {
    bytes = await readFile(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return null;
    throw error;
  }
  try {
    const { v, pkcs8, pub, made } = JSON.parse(await sealing.open(bytes));
    return v === 1 && pkcs8 && pub ? { v, pkcs8, pub, made } : null;
  } catch {
    return null;
  }
}

async function deviceOf({ pkcs8, pub, made }: Stored): Promise<DeviceKey> {
  const key = await subtle.importKey("pkcs8", Buffer.from(pkcs8, "base64url"), PAIR, false, ["sign"]);
  const id = encode(await subtle.digest("SHA-256", Buffer.from(pub, "base64url")));
  return { id, pub, key, made };
}
