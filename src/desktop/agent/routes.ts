/** What the page may ask of the agent's server, as a method and a route without its query. */
export const PAGE_ROUTES: ReadonlySet<string> = table({
  GET: [
    ...["file", "files", "files/list", "files/resolve"],
    ...["status", "health", "storage", "login", "projects", "projects/deleted", "project/byid", "deedmaps", "deedmap"],
    ...["chain", "chains", "chain/exceptions", "versions", "version", "report", "next/info", "costs", "workers"],
    ...["jobs", "jobs/settings", "job", "chatlog", "chat/turn", "chat/task"],
    ...["registries", "registry", "registry/message", "registry/demonstrations", "sources", "localization"],
    ...["browser", "browser/live", "browser/frame", "browser/clipboard", "browser/file"],
    ...["trainer/work", "trainer/spend", "trainer/merro/sessions", "trainer/merro/session"],
  ],
  POST: [
    ...["login", "upload", "projects", "projects/restore", "deedmaps", "deedmap/upload", "deedmap/convert"],
    ...["files/resolve", "version/revert", "report", "chat", "chat/stop", "chat/task", "chatlog"],
    ...["jobs", "jobs/settings", "job/reply", "job/continue", "job/checkpoint", "job/stop", "job/auto"],
    "job/retry-source",
    ...["registries", "registry/account", "registry/probe", "registry/allow", "registry/check", "registry/pages"],
    "registry/setup",
    ...["browser/take", "browser/give", "browser/stop", "browser/input", "browser/place"],
  ],
  PUT: ["file", "deedmap", "chain", "registry"],
  DELETE: ["file", "files", "projects/deleted", "registry", "registry/account"],
});

/** What only the app itself asks: the owner's own steps and sign-ins never pass through the page. */
const SHELL_ROUTES: ReadonlySet<string> = table({
  POST: ["registry/lesson", "registry/demonstration", "browser/handover", "browser/takeover"],
});

function table(routes: Record<string, readonly string[]>): ReadonlySet<string> {
  return new Set(Object.entries(routes).flatMap(([method, names]) => names.map((name) => `${method} api/${name}`)));
}

/** A file's download link, as the agent's server gives it to the page: one name, whoever decodes it. */
const LINK = /^files\/dl\/(?!(?:\.|%2e)+$)(?!.*%(?:2f|5c))[^/]+$/i;

/** A file's own bytes are asked for, which are never text, whatever kind of file it is. */
export const asksFile = (path: string): boolean =>
  LINK.test(path.split("?")[0]!) || /^api\/(?:browser\/)?file\?/.test(path);

/** Whether a request stays on the agent's server and on a route that its sender may use. */
export function mayAsk(method: string, path: string, shell: boolean): boolean {
  const [route, ...query] = path.split("?");
  if (query.length > 1 || /[\\#\s]/.test(path)) return false;
  const name = `${method} ${route}`;
  if (method === "GET" && LINK.test(route!)) return true;
  return PAGE_ROUTES.has(name) || (shell && SHELL_ROUTES.has(name));
}
