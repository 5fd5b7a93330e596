type Live<Members> = { readonly [Name in keyof Members]: Members[Name] extends () => infer Value ? Value : never };

/** An object whose members are worked out whenever they are read. Others can be assigned to it. */
export function live<Members extends Record<string, () => unknown>>(members: Members): Live<Members> {
  const read = Object.entries(members).map(([name, get]) => [name, { get, enumerable: true, configurable: true }]);
  return Object.defineProperties({}, Object.fromEntries(read)) as Live<Members>;
}

/** What is made when it is first asked for. */
export function once<Value>(make: () => Value): () => Value {
  let made: [Value] | undefined;
  return () => {
    made ??= [make()];
    return made[0];
  };
}

interface Answers<Question, Answer> {
  get(question: Question): Answer | undefined;
  set(question: Question, answer: Answer): unknown;
}

/** What was worked out for the same before. Painting asks in every frame. */
export function known<Question, Answer>(answers: Answers<Question, Answer>, to: Question, find: () => Answer): Answer {
  let answer = answers.get(to);
  if (answer === undefined) {
    answer = find();
    answers.set(to, answer);
  }
  return answer;
}
