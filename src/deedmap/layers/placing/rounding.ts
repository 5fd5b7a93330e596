// Numbers as placements are stored: positions and turns to a hundred-millionth, scales to twelve digits.

export const rounded = (value: number) => Number(value.toFixed(8));
export const significant = (scale: number) => Number(scale.toPrecision(12));
