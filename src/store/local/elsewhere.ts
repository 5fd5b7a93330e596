import type { Answer } from "../routes";

const REGISTRIES = "Registries are kept on your firm's Corvane server, where Merro works.";

/** What the page says of the things that only a firm's server has, or null for any other route. */
export function elsewhere(method: string, route: string): Answer | null {
  if (route === "registries" && method === "GET") {
    const reason = `${REGISTRIES} Open Corvane from its address to add one.`;
    return { status: 200, json: { available: false, hosts_applied: false, registries: [], reason } };
  }
  if (route === "registries" || route.startsWith("registry")) return refusal(REGISTRIES);
  if (route === "localization" && method === "GET") {
    const reason = "Merro's localization data is on your firm's Corvane server.";
    return { status: 200, json: { available: false, reason } };
  }
  if (/^jobs?(\/|$)/.test(route)) {
    return refusal("Auto runs on your firm's Corvane server, where Merro works. Open Corvane from its address.");
  }
  return null;
}

const refusal = (error: string): Answer => ({ status: 404, json: { error } });
