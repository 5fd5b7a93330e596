import type { Edition } from "../page/edition";

/** In the desktop app a project on this device and one with the agent may have the same path. */
export type Place = "device" | "merro";

export const placeOf = ({ MERRO_DESK }: Pick<Edition, "MERRO_DESK">): Place => (MERRO_DESK ? "merro" : "device");

/**
 * One job that is open. It never changes into another one: whoever begins something that ends later holds this record,
 * and asks `ended` before anything is shown, counted or written.
 */
export interface Project {
  readonly place: Place;
  readonly map: string;
  /** Its chain of title's path; null until the map names one. */
  readonly chain: string | null;
  /** Another project was opened, or another file was put in this one's place. */
  readonly ended: AbortSignal;
}

export interface OpenProject {
  /** Null until a map has opened, and while another file is being put in its place. */
  readonly now: Project | null;
  /** This page itself puts another state of it in its place. */
  isReplaced: boolean;
  /** This map shows now. It belongs to the open project, or ends it. */
  opened(map: string, chain: string | null): void;
  /** Another file stands in its place: what opens next is another project, under whatever path. */
  end(): void;
}

/** `ended` lets go of all that belonged to the project. */
export function createOpenProject(place: Place, ended: () => void): OpenProject {
  let now: Project | null = null;
  let control = new AbortController();

  function end(): void {
    if (!now) return;
    now = null;
    control.abort();
    ended();
  }

  function opened(map: string, chain: string | null): void {
    if (now && goesOn(now, map, chain)) {
      Object.assign(now, { map, chain });
      return;
    }
    end();
    control = new AbortController();
    now = { place, map, chain, ended: control.signal };
  }

  return {
    get now() {
      return now;
    },
    isReplaced: false,
    opened,
    end,
  };
}

/** A job may have several maps of one chain, and a map gets its chain when the first deed is recorded. */
function goesOn(now: Project, map: string, chain: string | null): boolean {
  return now.chain === null ? now.map === map : now.chain === chain;
}
