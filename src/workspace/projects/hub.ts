import type { Workspace } from "../types";

/** Some firms' servers are looked after from a page of their own, which lists every project. */
export function offerHub({ edition, storage, commands }: Pick<Workspace, "edition" | "storage" | "commands">): void {
  let page = "";
  commands.register({
    id: "project.hub",
    label: "Back to Hub",
    enabled: () => !!page,
    run: () => location.assign(page),
    hint: "Back to the Corvane Hub, to choose another project",
  });
  if (edition.VIEWER || edition.DESKTOP) return;
  void storage.init().then(async ({ server }) => {
    if (!server) return;
    const { hub_page } = await storage.apiJSON<{ hub_page?: unknown }>("health").catch(() => ({ hub_page: "" }));
    page = hubAddress(hub_page);
  });
}

/** The address, where the page may go there: a server's answer decides it. Else empty. */
export function hubAddress(text: unknown): string {
  if (typeof text !== "string" || !URL.canParse(text)) return "";
  const { href, protocol, hostname, username, password } = new URL(text);
  return protocol === "https:" && hostname && !username && !password ? href : "";
}
