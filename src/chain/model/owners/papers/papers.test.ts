import { expect, test } from "vitest";
import { answerTo, effectSaid, ROWS, titlesOf } from "./instrument-types";
import { BY_PARTY, NAMES, PAPERS } from "./papers";
import { ALONE, BEFORE_DEED, FORMS, typesMeant } from "./short-forms";

/** An upper row, a short form, or a word for how a deed conveys may hide a word of the tables: then it says nothing. */
test("each name of a paper is read as that paper", () => {
  const isRead = (name: string, way: string) => `${titlesOf(way)}` === `${titlesOf(name)}`;
  const hidden = NAMES.flatMap(([name, ways]) => {
    const plain = ways.replace(/[$^]/g, "").split(", ");
    return plain.filter((way) => !isRead(name, way) && !isRead(`now ${name}`, `now ${way}`));
  });
  expect(hidden).toEqual([]);
});

test("each short form is written out", () => {
  const isWritten = (type: string, words: string) => `${typesMeant(type)}` === words;
  const hidden = [
    ...[...FORMS].filter(([form, words]) => !isWritten(`a ${form}`, `a ${words}`)),
    ...[...ALONE].filter(([form, words]) => !isWritten(form, words)),
    ...[...BEFORE_DEED].filter(([form, words]) => !isWritten(`${form} deed`, `${words} deed`)),
  ];
  expect(hidden).toEqual([]);
});

test("each word of a type is read in its row, or is a paper of its own above", () => {
  const answersTo = (type: string) => titlesOf(type).map(answerTo);
  const forms = (word: string) => ["", "ed", "al"].map((end) => word.replace("~", end));

  const hidden = PAPERS.flatMap(([words, , ...about], at) => {
    const row = ROWS[at]!;
    const mains = words.split(" ").flatMap(forms);
    const isRead = (word: string, list: number) =>
      mains
        .flatMap((main) => answersTo(`${word} ${main}`).concat(answersTo(`${main} ${word}`)))
        .some((answer) => {
          const isHere = row.about
            .slice(0, list + 1)
            .some((one) => one === answer && one.words.test(word.replace(/(?<=a)s$/, "")));
          return isHere || answer === answersTo(word)[0];
        });
    return [
      ...words.split(" ").filter((word) => !forms(word).some((one) => answersTo(one).includes(row))),
      ...about.flatMap(([, said], list) =>
        said.split(" ").filter((word) => !forms(word).some((one) => isRead(one, list))),
      ),
    ];
  });
  expect(hidden).toEqual([]);
});

test("each type that one of its parties explains does what its row says", () => {
  const party = {
    company: "Elm Company",
    estate: "Estate of Ann Day",
    family: "Cal Fry, Trustee for his wife",
    government: "United States",
    lender: "Elm Bank",
    officer: "Sheriff of Polk County",
    town: "Town of Acton",
  };
  const hidden = BY_PARTY.flatMap(([types, role, who, does]) => {
    const told = (type: string) => effectSaid({ instrument: { type }, [role]: party[who] } as never);
    return types.split(", ").filter((type) => told(type.replace(/[~…]/, "")) !== does);
  });
  expect(hidden).toEqual([]);
});
