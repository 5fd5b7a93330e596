import { expect, test } from "vitest";
import { dms, format } from "./text";

test.each([
  ["N 345,678.13  E 1,234,567.89 sft", format("EPSG:26983", 1234567.89, 345678.125, "ftUS")],
  ["N -12.000  E 1234567.891 m", format("EPSG:26983", 1234567.8905, -12, "m", { plain: true })],
  ["N 1.01  E 0.00 m", format("EPSG:26983", -0.0000001, 1.005)],
  ["44.5000000°, -69.1234568°", format("geo:nad83", -69.12345678, 44.5)],
  ["", format("EPSG:1", 1, 2)],
  [`44°23'31.7400" N`, dms(44.39215, "N", "S")],
  [`0°30'00.0000" S`, dms(-0.5, "N", "S")],
  [`45°00'00.0000" N`, dms(45 - 1e-9, "N", "S")],
])("%s", (text, written) => {
  expect(written).toBe(text);
});
