import { statfs } from "node:fs/promises";

/** As Linux numbers them: NFS, three kinds of SMB, and what programs mount, sshfs among them. */
const SHARES = [0x6969, 0x517b, 0xff534d42, 0xfe534d42, 0x65735546];

/** Whether other machines may work in a folder as this one does. */
export async function isOnShare(folder: string): Promise<boolean> {
  if (process.platform !== "linux") return /^(\\\\|\/Volumes\/)/.test(folder); // a Windows drive's real path is that of its share
  return statfs(folder).then(
    ({ type }) => SHARES.includes(type),
    () => true,
  );
}
