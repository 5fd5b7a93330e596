import type { Asked, Route } from "./agent";

/** What a message began: a turn, or what a job route answered. */
interface Run {
  turn?: string;
  answer?: unknown;
}

/** The runs by the ids of the messages that began them, so that a message that comes twice begins one. */
export class Runs {
  /** False: a server from before messages had ids. */
  areKnown = true;
  private readonly all = new Map<string, Run>();

  of({ headers }: Pick<Asked, "headers">): Run | undefined {
    return this.areKnown ? this.all.get(String(headers["idempotency-key"])) : undefined;
  }

  began({ headers }: Asked, run: Run): void {
    const id = headers["idempotency-key"];
    if (id) this.all.set(String(id), run);
  }

  /** As a server does that was started again, and kept the runs alone. */
  forget(): void {
    this.all.clear();
  }

  /** As "chat/turn" answers it, asked by a message's id. */
  record(key: string) {
    if (!this.areKnown) return null;
    const { turn, answer } = this.all.get(key) ?? {};
    const { id, jobs = [{ id }] } = (answer ?? {}) as { id?: string; jobs?: { id?: string }[] };
    return { key, id: turn, jobs: jobs.flatMap((job) => job.id ?? []) };
  }
}

/** A job route that begins nothing more for a message that it had before. */
export const once =
  (route: Route): Route =>
  async (agent, asked, response) => {
    const run = agent.runs.of(asked);
    if (run) return run.answer;
    const answer = await route(agent, asked, response);
    if (!isRefusal(answer)) agent.runs.began(asked, { answer });
    return answer;
  };

const isRefusal = (answer: unknown): boolean => (answer as { status?: number } | null)?.status !== undefined;
