// Sends rooms as much as they take in a host's name, from a thread of its own beside whoever feels it.
import { parentPort, workerData } from "node:worker_threads";
import { forHosts, type RoomRequest } from "../protocol/room/message.ts";
import { roomRequests } from "../protocol/room/room.ts";
import { Extra } from "./crowd.ts";
import { largest } from "./largest.ts";
import type { Meeting } from "./meeting.ts";

export interface Flood {
  url: string;
  /** The token of the host of all the meetings. */
  token: string;
  meetings: Meeting[];
}

/** Requests that would end what the others are sent to. */
const ending = ["REGISTER_PEER", "kickOutPeer", "endMeeting", "endWebinarEvent"];
const guests = 10;
/** Most of one kind to one meeting, as a connection that brings far more is cut off. */
const most = { letters: 2_000_000, times: 1000 };

const { url, token, meetings } = workerData as Flood;
let place = 100;

const hosts = await Promise.all(
  meetings.map(async (meeting) => {
    let host = await Extra.join(url, meeting, ++place, token);
    for (let guest = 0; guest < guests; guest++) await Extra.join(url, meeting, guest);
    return async (name: string, payload: unknown, times: number) => {
      const answers = await Promise.all(
        Array.from({ length: times }, () => host.send(name, payload).catch(() => null)),
      );
      if (answers.some((answer) => !answer || (!answer.success && answer.errorCode === "NOT_JOINED")))
        host = await Extra.join(url, meeting, ++place, token);
    };
  }),
);

for (const [name, { payload, limits }] of Object.entries<RoomRequest>(roomRequests)) {
  if (ending.includes(name)) continue;
  const sent = largest(payload, limits.letters - 100);
  const fitting = Math.ceil(most.letters / JSON.stringify(sent ?? null).length);
  const times = Math.min(limits.times * forHosts, most.times, fitting);
  parentPort?.postMessage(name);
  await Promise.all(hosts.map((send) => send(name, sent, times)));
}
parentPort?.postMessage(null);
