/*
 * Answers one question on a worker thread and posts the text back as its only message.
 */
import { parentPort, workerData } from "node:worker_threads";
import { answerWithoutModel } from "./key-lines.ts";

const { prompt, conversation, note } = workerData as Record<"prompt" | "conversation" | "note", string>;
parentPort?.postMessage(answerWithoutModel(prompt, conversation, note));
