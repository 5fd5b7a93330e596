import type { DialogHandle } from "../../frame/types";
import type { SourceDeps, SourcePage, SourcePageHost, SourcesOptions } from "./types";
import { CorvaneSources } from "./window";
import { chip, KIND, KIND_ADD, KIND_SITE, kindWords, LOGIN, learnedWords, STEP } from "./words";

/** One source at a time: its page, and the words that every window has for it. */
export const CorvaneRegistries = {
  words: { KIND, KIND_SITE, KIND_ADD, STEP, kindWords, chip, learnedWords, LOGIN },

  /** What is asked of the page before it is here is done once it is. */
  mount(deps: SourceDeps, host: SourcePageHost): SourcePage {
    let page: SourcePage | null = null;
    let stopped = false;
    const here = import("./whole").then(({ createPage }) => {
      page = stopped ? null : createPage(deps, host);
      return page;
    });
    return {
      openOne: async (id) => (await here)?.openOne(id),
      showOne: (source) => void here.then((one) => one?.showOne(source)),
      showForm: (source, kind) => void here.then((one) => one?.showForm(source, kind)),
      stop() {
        stopped = true;
        page?.stop();
      },
      get current() {
        return page?.current ?? null;
      },
    };
  },

  /** The Sources window at its registries of deeds, or at one source's page. */
  open: (deps: SourceDeps, { id }: SourcesOptions = {}): DialogHandle =>
    CorvaneSources.open(deps, { section: "registry", id }),

  /** Asks first. Whether the source was forgotten; a request that fails rejects. */
  async forget(deps: SourceDeps, source: { id: string; name?: string }): Promise<boolean> {
    return (await import("./whole")).forget(deps, source);
  },
};
