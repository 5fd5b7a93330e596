import { expect, test } from "vitest";
import { decimals, grouped } from "./numbers";

test("numbers are written as the platform writes them for American readers", () => {
  const fixed = [0, -0, 0.5, 1.005, -1.005, 2.675, 999.995, 1234.5, 1e-7, 5e-324, 123456789.125, 1e15, 1e21, -0.001];
  const values = Array.from({ length: 500 }, (_, i) => Math.sin(i * 7.3) * 10 ** ((i % 15) - 3));
  for (const value of [...fixed, ...values, ...values.map((one) => Number(one.toFixed(3)))]) {
    for (const count of [0, 1, 2, 3, 6]) {
      const digits = { minimumFractionDigits: count, maximumFractionDigits: count };
      expect(grouped(value, count), `${value}`).toBe(value.toLocaleString("en-US", digits));
      expect(decimals(value, count)).toBe(value.toLocaleString("en-US", { ...digits, useGrouping: false }));
    }
  }
});
