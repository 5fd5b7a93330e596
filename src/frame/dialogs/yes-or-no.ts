import { Dialogs } from ".";

type Words = string | Node | undefined;

/** Null where the question was closed without an answer. */
export const yesOrNo = (title: string, body: Words, no: string, yes: string): Promise<boolean | null> =>
  Dialogs.choose({
    title,
    body,
    choices: [
      { label: no, value: false },
      { label: yes, value: true, primary: true },
    ],
  });

/** Asks before something is done. */
export const isSure = async (title: string, body: Words, yes: string): Promise<boolean> =>
  (await yesOrNo(title, body, "Cancel", yes)) === true;
