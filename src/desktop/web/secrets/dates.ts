const DATE = /^(\d{1,4})\D{1,2}(\d{1,2})\D{1,2}(\d{1,4})$/;

/** A date's digits in the orders that sites turn them to: "04/17/1961" is sent as 19610417. */
export function turned(value: string): string[] {
  const [, first = "", second = "", third = ""] = DATE.exec(value.trim()) ?? [];
  const [year, one, two] = first.length === 4 ? [first, second, third] : [third, first, second];
  if (!year || one!.length > 2 || two!.length > 2) return [];
  const two2 = (part: string) => part.padStart(2, "0");
  const one2 = (part: string) => part.replace(/^0/, "");
  return [two2, one2].flatMap((write) => {
    const [a, b] = [write(one!), write(two!)];
    return [year + a + b, year + b + a, a + b + year, b + a + year];
  });
}
