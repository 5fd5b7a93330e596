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
  await Promise.all(Array.from({ length: AT_ONCE }, goOn));
  return answers;
}
