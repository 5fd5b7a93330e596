export function namesSide(_text: string, _at: number, _len: number): boolean {
  throw new Error("namesSide isn't written yet");
}
