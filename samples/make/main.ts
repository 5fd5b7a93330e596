/** The starter job's files, by their paths below samples/. */
import { STARTER_FILES, STARTER_NAME } from "../../src/store/serving";
import { researchedChain } from "./job-chain";
import { jobMap } from "./job-map";
import { pdfFile } from "./pdf";
import { taxMap } from "./tax-map";

export function starterJob(): Map<string, Uint8Array> {
  const [map, sheet, chain] = STARTER_FILES.map((path) => path.split("/").at(-1)!) as [string, string, string];
  const job = researchedChain(STARTER_NAME);
  const json = (value: unknown) => new TextEncoder().encode(`${JSON.stringify(value, null, 2)}\n`);
  return new Map([
    [`${STARTER_NAME}/${map}`, json(jobMap(chain, sheet, job.drawings))],
    [`${STARTER_NAME}/${sheet}`, pdfFile("Tax Map 3", [taxMap()])],
    [`${STARTER_NAME}/${chain}`, json(job.chain)],
    ...[...job.library].map(([name, bytes]) => [`library/${name}`, bytes] as const),
  ]);
}
