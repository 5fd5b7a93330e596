export interface LogLine {
  id: string;
  role: string;
  text: string;
  /** Epoch seconds; the page posts milliseconds. */
  at: number;
  account?: unknown;
}

/** Each project's chat as the server keeps it: a line for each id, oldest first. */
export class ChatLog {
  private readonly chats = new Map<string, Map<string, LogLine>>();

  add(map: string, line: Omit<LogLine, "at"> & { at?: number }): void {
    const lines = this.chats.get(map) ?? new Map<string, LogLine>();
    this.chats.set(map, lines);
    if (!lines.has(line.id)) lines.set(line.id, { ...line, at: (line.at ?? Date.now()) / 1000 });
  }

  lines(map: string): LogLine[] {
    return [...(this.chats.get(map)?.values() ?? [])].sort((one, other) => one.at - other.at);
  }
}
