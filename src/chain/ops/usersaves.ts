/** The server's record of what the owner saved, by which a mark "by the user" is believed. */
import type { EventRecord, UserSaves } from "../types";

export function userSavesDir(): string | null {
  throw new Error("not built yet");
}

export function userSavesOf(file: string | null | undefined): UserSaves | null {
  throw new Error("not built yet");
}

export function userMarkDigest(kind: unknown, parts: readonly unknown[]): string {
  throw new Error("not built yet");
}

export function userMarkCounts(file: string | null | undefined, kind: unknown, parts: readonly unknown[]): boolean {
  throw new Error("not built yet");
}

export function deedIdentity(event: EventRecord): string {
  throw new Error("not built yet");
}

export function merroContainer(): boolean {
  throw new Error("not built yet");
}
