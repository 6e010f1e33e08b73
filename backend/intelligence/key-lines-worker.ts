import { parentPort, workerData } from "node:worker_threads";
import { answerWithoutModel } from "./key-lines.ts";

const { prompt, conversation } = workerData as { prompt: string; conversation: string };
parentPort?.postMessage(answerWithoutModel(prompt, conversation));
