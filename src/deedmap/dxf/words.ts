/** A plain text's words: its codes for signs, as in "45%%d", become the signs. */
export function plainWords(text: string): string {
  if (!text.includes("%%")) return text;
  return text.replace(/%%(\d{3}|[dpcuo%])/gi, (_, code: string) =>
    code.length === 3 ? String.fromCharCode(Number(code)) : SIGNS.get(code.toLowerCase())!,
  );
}

const SIGNS = new Map([
  ["d", "°"],
  ["p", "±"],
  ["c", "⌀"],
  ["%", "%"],
  ["u", ""], // underline and overline, on and off
  ["o", ""],
]);

/** A formatted text's words, without its fonts, heights and colours. */
export function formattedWords(text: string): string {
  if (!/[\\{}]/.test(text)) return plainWords(text);
  const words = text
    .replace(/\\P/g, "\n")
    .replace(/\\[LOK]/gi, "")
    .replace(/\\~/g, " ")
    .replace(/(\d?)\\S([^\\;]*);/g, (_, before: string, stack: string) => before + stacked(stack, before !== ""))
    .replace(/\\[A-Za-z][^\\;]*;/g, "")
    .replace(/[{}]/g, "");
  return plainWords(words);
}

/** A fraction is part of a distance: "10" with ½ behind it must read neither 10 nor 101/2. */
function stacked(stack: string, afterDigit: boolean): string {
  const parts = stack.split(/[\^#/]/).map((part) => part.trim());
  const fraction = parts.filter(Boolean).join("/");
  return afterDigit && parts.every(Boolean) && parts.length > 1 ? ` ${fraction}` : fraction;
}
