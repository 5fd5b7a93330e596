import type { Direction } from "../../types";

export const OPPOSITE: Readonly<Record<Direction, Direction>> = {
  east: "west",
  west: "east",
  north: "south",
  south: "north",
};

export function isDirection(value: unknown): value is Direction {
  return value === "east" || value === "west" || value === "north" || value === "south";
}
