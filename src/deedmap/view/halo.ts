/** Text that is readable over any paper or photograph. */
export function haloText(surface: CanvasRenderingContext2D, halo: string, text: string, x: number, y: number): void {
  surface.lineWidth = 3.5;
  surface.lineJoin = "round";
  surface.strokeStyle = halo;
  surface.strokeText(text, x, y);
  surface.fillText(text, x, y);
}
