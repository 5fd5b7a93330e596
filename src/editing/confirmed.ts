import { Dialogs } from "../frame";

/** Asks before something is done. */
export async function confirmed(title: string, body: string | HTMLElement | undefined, yes: string): Promise<boolean> {
  const choices = [
    { label: "Cancel", value: false },
    { label: yes, value: true, primary: true },
  ];
  return (await Dialogs.choose({ title, body, choices })) === true;
}
