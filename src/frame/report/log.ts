/** The page's last lines of trouble, in memory alone, for the user to send along with a report. */
export interface LogLine {
  /** Milliseconds since 1970. */
  t: number;
  level: string;
  text: string;
}

const MOST_LINES = 300;
const MOST_LETTERS = 2000;
const kept: LogLine[] = [];

export function note(level: unknown, text: unknown): void {
  try {
    kept.push({ t: Date.now(), level: String(level ?? "info"), text: String(text).slice(0, MOST_LETTERS) });
    if (kept.length > MOST_LINES) kept.shift();
  } catch {
    // A log that breaks the page is worse than a missing line.
  }
}

export const lines = (): LogLine[] => kept.map((line) => ({ ...line }));

function asText(value: unknown): string {
  if (typeof value === "string") return value;
  if (value instanceof Error) {
    const calls = value.stack?.split("\n").slice(1, 6) ?? [];
    return [`${value.name || "Error"}: ${value.message}`, ...calls].join("\n");
  }
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return plain(value);
  }
}

function plain(value: unknown): string {
  try {
    return String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}

/** From here on the log hears the console's errors and warnings, and what nobody caught. */
function listen(): void {
  let noting = false;
  for (const [method, level] of [["error", "error"] as const, ["warn", "warn"] as const]) {
    const write = console[method].bind(console);
    console[method] = (...args: unknown[]) => {
      // Writing a value as text may itself end in a console error.
      if (!noting) {
        noting = true;
        try {
          note(level, args.map(asText).join(" "));
        } finally {
          noting = false;
        }
      }
      write(...args);
    };
  }
  window.addEventListener("error", ({ message, filename, lineno }) => {
    const file = filename?.split(/[?#]/)[0]?.split("/").pop();
    note("error", (message || "Error") + (file ? ` (${file}:${lineno})` : ""));
  });
  window.addEventListener("unhandledrejection", ({ reason }) => note("error", `Unhandled: ${asText(reason)}`));
}

if (typeof window !== "undefined") listen();
