import { ADDRESSES } from "../addresses";
import type { DeviceKey } from "./device-key";

/**
 * Where its owner adds this device to their account, and the number that stands there and in the app: who was sent such an
 * address for a stranger's device has no app that shows the same.
 */
export function whereAdded({ id }: Pick<DeviceKey, "id">): { address: string; number: string } {
  const address = new URL(ADDRESSES.account);
  address.searchParams.set("device", id);
  const digits = String(Buffer.from(id, "base64url").readUInt32BE() % 1_000_000).padStart(6, "0");
  return { address: address.href, number: `${digits.slice(0, 3)} ${digits.slice(3)}` };
}
