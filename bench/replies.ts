/** The agent's words, made to take long: twice as many must take about twice as long. */
import { CorvanePlainWords, MerroChat } from "../src/agent/replies";
import { race, tell } from "./shared/figures";

/** What a careless pattern looks for again from every place. */
const HOSTILE = ["[", "**", ">", "[a](", "<think", "QUJD"];
/** Longer runs without a blank are left whole. */
const RUN = 390;

async function measure(name: string, read: (text: string) => unknown, length: number): Promise<void> {
  for (const part of HOSTILE) {
    const run = `${part.repeat(RUN / part.length)} `;
    const [once, twice] = [1, 2].map((times) => run.repeat((times * length) / run.length));
    const times = await race(
      () => read(twice!),
      () => read(once!),
    );
    tell(`${2 * length} characters of "${part}" as ${name}`, times, "half of them", 3);
  }
}

await measure("Markdown", MerroChat.md, 400_000);
await measure("plain words", CorvanePlainWords.plain, 5000);
