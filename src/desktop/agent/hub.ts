import { webcrypto } from "node:crypto";
import type { Refusal } from "../../base/types";
import type { HubDeps } from "./types";

const ANSWER_MS = 20_000;

/** An answer of the Hub's. `error` is its own word, "unreachable" where it said nothing that can be read. */
export type HubAnswer = Refusal & { hub?: boolean } & Record<string, unknown>;

/**
 * Speaks with the Hub in the device's name. The device signs a fresh challenge together with the Hub's own origin, so that
 * no other server can pass the signature on, and gets a short session, which is kept in memory alone.
 */
export function createHub({ hubUrl, device, fetch, app }: Omit<HubDeps, "agentOk">) {
  let session: { token: string; expires: number } | null = null;
  let opening: Promise<HubAnswer | null> | null = null;
  /** The Hub last said that this copy is too old. */
  let isOld = false;

  async function send(method: string, path: string, json: unknown, token?: string): Promise<HubAnswer> {
    const headers: Record<string, string> = { "X-Corvane-App": app };
    if (json !== undefined) headers["Content-Type"] = "application/json";
    if (token) headers.Authorization = `Bearer ${token}`;
    const body = json === undefined ? undefined : JSON.stringify(json);
    const signal = AbortSignal.timeout(ANSWER_MS);
    try {
      const answer = await fetch(`${hubUrl}/${path}`, { method, headers, body, signal, redirect: "error" });
      const record = (await answer.json()) as HubAnswer;
      isOld = record.error === "update" || record.update === true;
      if (!answer.ok && !record.error) return { error: "failed" };
      return record;
    } catch {
      return { error: "unreachable", hub: true };
    }
  }

  /** Null once there is a session; else why there is none. */
  async function signIn(): Promise<HubAnswer | null> {
    const { id, pub, key } = device;
    const asked = await send("POST", "device/challenge", { device: id });
    if (asked.error) return asked;
    const signed = new TextEncoder().encode(`corvane-device\n${hubUrl}\n${asked.challenge}`);
    const signature = await webcrypto.subtle.sign({ name: "ECDSA", hash: "SHA-256" }, key, signed);
    const proof = {
      device: id,
      pub,
      challenge: asked.challenge,
      signature: Buffer.from(signature).toString("base64url"),
    };
    const given = await send("POST", "device/session", proof);
    if (given.error) return given;
    session = { token: String(given.token), expires: Number(given.expires) || 0 };
    return null;
  }

  async function ask(method: string, path: string, json?: unknown): Promise<HubAnswer> {
    for (let tries = 0; ; tries++) {
      if (!session || session.expires <= Date.now()) {
        opening ??= signIn().finally(() => {
          opening = null;
        });
        const refused = await opening;
        if (refused) return refused;
      }
      const answer = await send(method, path, json, session?.token);
      if (answer.error !== "session" || tries > 0) return answer;
      session = null; // the Hub forgot it sooner than it said
    }
  }

  return { ask, updateNeeded: () => isOld };
}
