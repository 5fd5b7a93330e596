import { parentPort, workerData } from "node:worker_threads";
import { readFacts } from "./read";

readFacts(workerData).then((facts) => parentPort?.postMessage(facts));
