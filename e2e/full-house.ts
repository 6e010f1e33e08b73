// An account that stores and keeps all it may, and then deletes itself, from a thread of its own beside whoever feels
// it.
import { parentPort, workerData } from "node:worker_threads";
import { Extra } from "./crowd.ts";
import { password } from "./visitors.ts";

export interface FullHouse {
  url: string;
  token: string;
}

const [events, rooms, guests, messages] = [90, 25, 12, 20];
const { url, token } = workerData as FullHouse;

async function call(path: string, body: object) {
  const answer = await fetch(url + path, {
    method: "POST",
    headers: { authorization: token },
    body: JSON.stringify(body),
  });
  const { success, error, eventNumber } = (await answer.json()) as Record<string, unknown>;
  if (!success) throw new Error(`${path}: ${JSON.stringify(error)}`);
  return String(eventNumber);
}

/** Lets each guest write to the next one, messages as long as they may be. */
async function fill(eventNumber: string) {
  const meeting = { eventNumber, passcode: "", link: "" };
  await Extra.join(url, meeting, guests, token);
  const people = await Promise.all(Array.from({ length: guests }, (_, index) => Extra.join(url, meeting, index)));
  await Promise.all(
    people.map(async (writer, index) => {
      const written = { type: "text", fileContentType: "text", text: "ж".repeat(20_000) };
      const destId = people[(index + 1) % guests]?.id;
      for (let time = 0; time < messages; time++)
        await writer.send("sendPrivateMessage", {
          message: { ...written, id: crypto.randomUUID(), textType: "text", destId },
        });
    }),
  );
}

parentPort?.postMessage("storing events");
const numbers: string[] = [];
const times = { startTime: Date.now(), endTime: Date.now() + 3_600_000 };
for (let time = 0; time < events; time++) {
  const eventNumber = await call("/event/generateEventDetail", {});
  const event = { eventName: "Full", eventNumber, eventDescription: "x".repeat(4000), ...times };
  await call("/event/createEvent", { event });
  numbers.push(eventNumber);
}
parentPort?.postMessage("filling rooms");
for (const number of numbers.slice(0, rooms))
  try {
    await fill(number);
  } catch (error) {
    if ((error as Error).cause !== "FULL") throw error;
    break; // the platform leaves room for others
  }
parentPort?.postMessage("deleting the account");
await call("/user/deleteAccount", { password });
parentPort?.postMessage(null);
