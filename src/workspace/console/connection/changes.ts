import { h } from "../../../base";
import { Dialogs, withKeys } from "../../../frame";
import type { ConsoleHost } from "../types";
import type { ConnectionParts } from "./parts";
import { savedRevisions, timeOf, type Versions, versionsOf, wordsOf } from "./versions";

const MOST_SHOWN = 60;
const TOO_OLD =
  "These changes are older than this chain's saved history, so there's no copy to go back to. Changes from now on can be taken back.";

const OTHER_PROJECT =
  "A different project was opened meanwhile, so nothing was changed. Open the project again to go back.";

/** A button that goes back to a saved revision. */
interface WayBack {
  button: HTMLButtonElement;
  rev: number;
}

type Host = Pick<ConsoleHost, "project" | "chain" | "revertTo" | "storage" | "toast">;

/** What the agent changed in the open chain of title, and the way back from each change. */
export function createChanges({ project, chain, revertTo, storage, toast }: Host): ConnectionParts["changes"] {
  function merroChangesDialog(): void {
    const { doc, path } = chain;
    if (!doc) {
      toast("Open a project first.", true);
      return;
    }
    const versions = versionsOf(doc);
    const listed = project.now;

    /** It waits for the list of the copies there are. */
    function wayBack(label: string, rev: number, title: string, primary = false): WayBack | null {
      if (!revertTo) return null;
      const run = () => {
        dialog.close();
        if (listed?.ended.aborted) toast(OTHER_PROJECT, true);
        else void revertTo(rev, versions.rev);
      };
      const button = Dialogs.ui.button(label, run, { title, primary });
      button.disabled = true;
      return { button, rev };
    }

    const latest = versions.head && wayBack("Go to latest", versions.head.rev, latestHint(versions), true);
    const rows = versions.merros.slice(0, MOST_SHOWN).map((revision) => {
      const rev = revision.rev - 1;
      const back = wayBack(
        "Go back to before this",
        rev,
        `Put the chain back as it was at rev ${rev} (later changes too)`,
      );
      const title = `Rev ${revision.rev} · ${timeOf(revision)}`;
      // In a box that the row names: the button is to keep its own words.
      return {
        back,
        el: Dialogs.ui.row({ title, desc: wordsOf(revision), control: back && h("span", {}, back.button) }),
      };
    });

    const list = h("div", { class: "ui-rows" }, ...rows.map(({ el }) => el));
    const explore = Dialogs.ui.button("Explore revisions", () => turnTo(second, back));
    explore.autofocus = true;
    const back = Dialogs.ui.button("‹ Back", () => turnTo(first, explore));
    const first = h(
      "div",
      { class: "merro-changes" },
      h("p", { text: whereItStands(versions) }),
      h("div", { class: "merro-box-buttons" }, latest?.button, explore),
    );
    const second = h(
      "div",
      { class: "merro-changes", hidden: true },
      back,
      h("p", { class: "hint", text: hintOf(versions) }),
      list,
    );

    function turnTo(view: HTMLElement, focus: HTMLElement): void {
      first.hidden = view !== first;
      second.hidden = view !== second;
      focus.focus();
    }

    const body = h("div", {}, first, second);
    const dialog = Dialogs.open({ title: "Merro's changes", wide: true, body, actions: [{ label: "Close" }] });
    if (!revertTo || !path) return;
    void storage
      .apiJSON<{ files: { path: string }[] }>(`files/list?dir=${encodeURIComponent(`${path}.history`)}`)
      .then(({ files }) => savedRevisions(files))
      .catch(() => new Set<number>()) // without the list there is no way back either
      .then((saved) => {
        if (latest && !versions.isLatest) open(latest, saved, "to go to.");
        const ways = rows.flatMap(({ back }) => back ?? []);
        for (const way of ways) open(way, saved, "to go back to (it's older than this chain's history).");
        if (ways.length && ways.every(({ button }) => button.disabled))
          list.before(h("p", { class: "hint", text: TOO_OLD }));
      });
  }

  return { merroChangesDialog };
}

function open({ button, rev }: WayBack, saved: ReadonlySet<number>, what: string): void {
  button.disabled = !saved.has(rev);
  if (button.disabled) button.title = `There's no saved copy of rev ${rev} ${what}`;
}

function whereItStands({ rev, head, isLatest }: Versions): string {
  if (!head) return "This chain of title has no revisions yet.";
  const said = `${wordsOf(head)} (${timeOf(head)}).`;
  return isLatest
    ? `The chain of title is at rev ${rev}, its latest version: ${said}`
    : `The chain of title is at rev ${rev}. Its latest version is rev ${head.rev}: ${said}`;
}

const latestHint = ({ head, isLatest }: Versions): string =>
  isLatest ? "You're on the latest version" : `Put the chain back as it was at rev ${head!.rev}`;

const hintOf = ({ merros }: Versions): string =>
  merros.length
    ? `Newest first. Going back is a new revision of its own: nothing is lost, and ${withKeys("Undo", "edit.undo")} returns.`
    : "Merro hasn't changed this chain of title yet.";
