import type { Precision } from "./types";

export function formatBearing(_az: number | null | undefined, _opts?: { precision?: Precision | undefined }): string {
  throw new Error("formatBearing isn't written yet");
}

export function formatAngle(_deg: number, _opts?: { precision?: Precision | undefined }): string {
  throw new Error("formatAngle isn't written yet");
}

export function formatVariation(_deg: number | null | undefined): string {
  throw new Error("formatVariation isn't written yet");
}
