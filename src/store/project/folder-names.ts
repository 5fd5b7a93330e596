/** A project folder's name. */
export const JOB_RE = /^[A-Za-z0-9][A-Za-z0-9._ -]{0,80}$/;

/** A project folder's name made from a packed job's. */
export function safeJob(name: unknown): string {
  const given = String(name ?? "");
  if (JOB_RE.test(given)) return given;
  const plain = given.normalize("NFKD").replace(/[\u0300-\u036f]/g, "");
  const safe = plain.replace(/[^A-Za-z0-9._ -]+/g, "-").replace(/^[^A-Za-z0-9]+/, "");
  return safe.slice(0, 60).replace(/[-. ]+$/, "") || "project";
}

/** The name itself, else its first free "-2", "-3"… */
export async function freeJob(name: string, isTaken: (name: string) => Promise<boolean>): Promise<string> {
  let free = name;
  for (let n = 2; await isTaken(free); n++) free = `${name.slice(0, 76)}-${n}`;
  return free;
}
