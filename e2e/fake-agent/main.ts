import { mkdtemp } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { fakeAgent } from ".";
import { fillWithEveryState } from "./source-states";

const { CORVANE_PORT = "4271", CORVANE_PROJECTS, TRAINER } = process.env;

const { address, sources } = await fakeAgent({
  port: Number(CORVANE_PORT),
  projects: CORVANE_PROJECTS || (await mkdtemp(join(tmpdir(), "corvane-fake-agent-"))),
  page: resolve("dist/full"),
  samples: resolve("samples"),
  trainer: !!TRAINER,
});
fillWithEveryState(sources);
console.log(`Corvane, with a stand-in for the agent, is at ${address}`);
