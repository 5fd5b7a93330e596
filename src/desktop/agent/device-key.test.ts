import { expect, test } from "vitest";
import { ownFolder } from "../own-folder.fixture";
import { createOwnFiles } from "../shell/own-files";
import type { Platform } from "../types";
import { loadDevice } from "./device-key";

/** Like the platform's, it works only as a member of its object. */
class KeyStore {
  constructor(private secret: number) {}
  isAsyncEncryptionAvailable = async () => true;
  async encryptStringAsync(text: string) {
    return Buffer.from(text).map((byte) => byte ^ this.secret);
  }
  async decryptStringAsync(bytes: Buffer) {
    return { result: Buffer.from(bytes.map((byte) => byte ^ this.secret)).toString() };
  }
}

test("a device keeps its identity, and a copied profile gets its own", async () => {
  const files = createOwnFiles(await ownFolder(), process);
  const idWith = async (secret: number) => {
    const safeStorage = new KeyStore(secret) as unknown as Platform["safeStorage"];
    return (await loadDevice({ safeStorage }, files, "linux")).id;
  };
  const first = await idWith(1);
  expect(await idWith(1)).toBe(first);
  expect(await idWith(2)).not.toBe(first);
});
