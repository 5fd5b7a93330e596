const AT_ONCE = 4;

/** Works on a few at a time, since one waits for its store while another is worked out. The answers are in the given order. */
export async function fewAtOnce<Given, Answer>(
  all: readonly Given[],
  work: (one: Given) => Promise<Answer>,
): Promise<Answer[]> {
  const answers: Answer[] = [];
  let next = 0;
  async function goOn(): Promise<void> {
    while (next < all.length) {
      const at = next++;
      try {
        answers[at] = await work(all[at]!);
      } catch (error) {
        next = all.length; // nobody waits for the others any more
        throw error;
      }
    }
  }
  const working = Array.from({ length: AT_ONCE }, goOn);
  await Promise.allSettled(working); // whoever takes back what was written must come after the last of them
  await Promise.all(working);
  return answers;
}

/** Each in its order, with what was read of it: the next few are on their way while one is worked on. */
export async function* eachRead<Given, Read>(
  all: readonly Given[],
  read: (one: Given) => Promise<Read>,
): AsyncGenerator<[Given, Read]> {
  const reading: Promise<Read>[] = [];
  for (const [at, one] of all.entries()) {
    for (const next of all.slice(at + reading.length, at + AT_ONCE)) {
      const begun = read(next);
      begun.catch(() => {}); // told when its turn comes
      reading.push(begun);
    }
    yield [one, await reading.shift()!];
  }
}
