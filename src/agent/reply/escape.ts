const MARKUP: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;", "'": "&#39;" };
const LETTERS = Object.fromEntries(Object.entries(MARKUP).map(([letter, escaped]) => [escaped, letter]));

/** A value as text that markup can hold. Everything of the agent's passes through here before it is drawn. */
export const esc = (value: unknown): string => String(value ?? "").replace(/[&<>"']/g, (letter) => MARKUP[letter]!);

export const unescaped = (text: string): string => text.replace(/&(?:amp|lt|gt|quot|#39);/g, (code) => LETTERS[code]!);
