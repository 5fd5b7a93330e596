/** What the image reading is asked. Each asks for JSON alone, in the form it shows. */

export const OVERVIEW_PROMPT = (
  w: number,
  h: number,
): string => `This image is one sheet of a municipal tax map, ${w} by ${h} pixels.
Find the north arrow (or a compass rose), the graphic scale bar (a bar or line with distances such as 0, 200, 400 in feet), and any written scale, such as "1 inch = 200 feet" or "1:2400".
Give each box as [left, top, right, bottom] in thousandths of the image's width and height (0 to 1000), with a small margin round the symbol and its labels. Use null for anything that you don't find.
Reply with JSON alone, in this form:
{"northArrow": {"box": [left, top, right, bottom]} or null, "scaleBar": {"box": [left, top, right, bottom]} or null, "writtenScale": "text" or null}`;

export const SCALE_PROMPT = `This image is a close-up of the graphic scale bar on a tax map.
Read its distance labels from left to right as plain numbers (1,200 as 1200; a label left of the 0 mark is negative), and their unit (feet, meters, chains, rods, miles and the like).
Give the bar itself, without its labels, as a box [left, top, right, bottom] in thousandths of the image's width and height (0 to 1000). Copy any written scale that you see, such as "1 inch = 200 feet".
Reply with JSON alone, in this form:
{"found": true or false, "labels": [numbers from left to right], "unit": "feet", "barBox": [left, top, right, bottom] or null, "writtenScale": "text" or null}`;

/**
 * The thousandths are of the close-up, not of the sheet, so the tip and tail mean nothing without
 * the rectangle that was cut out. Tests pick this prompt by the words "north arrow on".
 */
export const ARROW_PROMPT = `This image is a close-up of a north arrow on a tax map. Which way does it point to north?
Give the bearing in degrees clockwise from straight up in the image (0 up, 90 right, 180 down, 270 left), and the arrow's tip (its north end) and tail as [x, y] in thousandths of the image's width and height (0 to 1000).
Reply with JSON alone, in this form:
{"found": true or false, "bearing": degrees, "tip": [x, y], "tail": [x, y], "style": "a short description"}`;
