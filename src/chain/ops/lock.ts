/** Keeps the processes that write one chain file apart, by a lock file beside it. */
import { type Host, host, sleep } from "../host";

/** The longest the agent's own tools wait while a helper files into the same chain. */
export const FILING_WAIT_MS = 180_000;
/** A lock file older than this was left by a run that died. */
const LOCK_STALE_MS = 60_000;
const LOCK_WAIT_MS = 120_000;

/** The chain files whose lock this process holds. */
const HELD_LOCKS = new Set<string>();

/** Runs `work` while no other process writes the chain. Where there is no file system, there is nobody to wait for. */
export function withLock<T>(chainFile: string, work: () => T, waitMs: number = LOCK_WAIT_MS): T {
  const machine = host();
  if (!machine) return work();
  const file = machine.path.resolve(chainFile);
  if (HELD_LOCKS.has(file)) return work();

  const lock = `${file}.lock`;
  const line = takeLock(machine, lock, waitMs);
  HELD_LOCKS.add(file);
  try {
    return work();
  } finally {
    HELD_LOCKS.delete(file);
    // Work slower than a lock's life was taken over: the file is then another's.
    const held = readLock(machine, lock);
    if (held?.line === line) removeLock(machine, lock, held);
  }
}

function takeLock(machine: Host, lock: string, waitMs: number): string {
  const deadline = Date.now() + waitMs;
  for (;;) {
    const line = `${machine.pid} ${new Date().toISOString()}\n`;
    const failure = createLock(machine, lock, line);
    if (!failure) return line;
    const exists = failure.code === "EEXIST";
    if (!exists && failure.code !== "EPERM" && failure.code !== "EACCES") throw failure;

    const late = Date.now() > deadline;
    const held = readLock(machine, lock);
    if (!held) {
      if (exists) continue;
      if (late) throw failure;
      sleep(20);
      continue;
    }
    if (Date.now() - held.modified > LOCK_STALE_MS && removeLock(machine, lock, held)) continue;
    if (late) {
      const seconds = Math.round(waitMs / 1000);
      throw new Error(
        `Another change was being written to this project's chain for over ${seconds} s, so nothing was written. Run it again.`,
      );
    }
    sleep(100);
  }
}

/** Why the lock file couldn't be created, or null: it is ours. */
function createLock({ fs }: Host, lock: string, line: string): NodeJS.ErrnoException | null {
  let file: number;
  try {
    file = fs.openSync(lock, "wx");
  } catch (error) {
    return error as NodeJS.ErrnoException;
  }
  try {
    fs.writeSync(file, line);
  } catch (error) {
    fs.rmSync(lock, { force: true });
    throw error;
  } finally {
    fs.closeSync(file);
  }
  return null;
}

interface HeldLock {
  line: string;
  modified: number;
}

function readLock({ fs }: Host, lock: string): HeldLock | null {
  try {
    // The line first: a lock taken in between then shows as a new one, never as an old one with its line.
    const line = fs.readFileSync(lock, "utf8");
    return { line, modified: fs.statSync(lock).mtimeMs };
  } catch {
    return null; // Removed meanwhile.
  }
}

/**
 * Removes the lock file that was read, and no other. Two processes may find one stale: the slower would otherwise remove
 * the lock that the faster took since.
 */
function removeLock(machine: Host, lock: string, held: HeldLock): boolean {
  const { fs, pid } = machine;
  const aside = `${lock}.${pid}`;
  try {
    fs.renameSync(lock, aside);
  } catch {
    return false; // Another process was faster, or the folder can't be written.
  }
  const moved = readLock(machine, aside);
  const same = moved?.line === held.line && moved.modified === held.modified;
  try {
    if (!same) fs.copyFileSync(aside, lock, fs.constants.COPYFILE_EXCL);
  } catch {
    // Somebody took the lock already; theirs stays.
  }
  fs.rmSync(aside, { force: true });
  return same;
}
