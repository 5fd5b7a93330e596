/** An azimuth brought into [0, 360). */
export function norm360(deg: number): number {
  const rest = deg % 360;
  return rest < 0 ? rest + 360 : rest + 0; // + 0, since -360 leaves a minus zero
}
