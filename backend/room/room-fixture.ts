import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { setTimeout } from "node:timers/promises";
import { Server } from "socket.io";
import { io, type Socket } from "socket.io-client";
import { DeviceKind, type ProducerKind } from "../../protocol/enumerations.ts";
import type { EventRecord } from "../../protocol/event-record.ts";
import type { Acknowledgement } from "../../protocol/room/message.ts";
import { newPeerRecord, type PeerRecord } from "../../protocol/room/peer-record.ts";
import {
  SEVERAL_NOTIFICATIONS,
  SOCK_NOTIFICATION,
  type NotificationData,
  type NotificationName,
  type RequestArguments,
  type RequestName,
  type RoomSnapshot,
} from "../../protocol/room/room.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { Attempts } from "../brakes/attempts.ts";
import { Shares } from "../brakes/shares.ts";
import { Turns } from "../brakes/turns.ts";
import { GameStreams } from "../game-streams/game-streams.ts";
import { StreamKeys } from "../game-streams/stream-keys.ts";
import { Forwarding } from "../media/forwarding.ts";
import { LiveStreams } from "../media/live-streams.ts";
import { StreamViewers } from "../media/stream-viewers.ts";
import { WebinarStreams } from "../media/webinar-streams.ts";
import { Seal } from "../sealed.ts";
import { startMedia } from "../media/start-media.ts";
import { PollStore } from "../polls/poll-store.ts";
import { RunningPolls } from "../polls/running-polls.ts";
import { WebinarDocuments } from "../webinar/webinar-documents.ts";
import type { RoomPlatform } from "./room-platform.ts";
import { RoomStore } from "./room-store.ts";
import { roomTimes } from "./room.ts";
import type { Rooms } from "./rooms.ts";
import { serveRooms } from "./serve-rooms.ts";
import { socketOptions } from "./socket-options.ts";

export const hostToken = "token of the host";
export const guestToken = "token of a guest";
/** Another session of the same guest. */
export const nextGuestToken = "next token of a guest";
/** A session of an account that has proved no address yet. */
export const newcomerToken = "token of a newcomer";
/** A token that the platform takes long to look up. */
export const slowToken = "slow token";
const guest = { id: 2, email: "guest@vimo.test", isEmailVerify: true } as UserRecord;
const newcomer = { id: 3, email: "new@vimo.test", isEmailVerify: false } as UserRecord;
const users = new Map([
  [hostToken, { id: 1, email: "hanna@vimo.test", isEmailVerify: true } as UserRecord],
  [guestToken, guest],
  [nextGuestToken, guest],
  [slowToken, { id: 4, email: "slow@vimo.test", isEmailVerify: true } as UserRecord],
  [newcomerToken, newcomer],
]);
/** Addresses of registrations by access code. The second person typed an address that isn't theirs. */
const registered = new Map([
  ["good code", "paid@vimo.test"],
  ["code of a stranger", "guest@vimo.test"],
]);
/** Milliseconds that an answer may take, as a slow or busy machine is no fault. */
const patience = 30_000;
const secretOf = (peerId: string) => `secret of ${peerId} `.repeat(2);

/** All specs of rooms hold on both engines: `npm test` runs them once on each. */
const media = await startMedia({ engine: process.env["VIMO_MEDIA"] === "native" ? "native" : "small", processes: 2 });

type Answer = Acknowledgement & { data?: unknown; error?: string; errorCode?: string; startCooldown?: boolean };

/** Starts rooms on a port of their own, with a platform that remembers. */
export async function startRooms(
  event: Partial<EventRecord> = {},
  times: Partial<typeof roomTimes> = {},
  mostPictures = Infinity,
) {
  const database = new DatabaseSync(":memory:");
  database.exec("CREATE TABLE events (eventId INTEGER PRIMARY KEY, endTime INTEGER, record TEXT)");
  database.exec("INSERT INTO events (eventId) VALUES (7)");
  database.exec("CREATE TABLE users (id INTEGER PRIMARY KEY); INSERT INTO users VALUES (1), (2)");
  const store = new RoomStore(database);
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  const forwarding = new Forwarding({ mostPictures, isInThread: false });
  const liveStreams = new LiveStreams(media);
  const streamKeys = new StreamKeys(database, new Seal(new Uint8Array(32), "games"));
  const sessions = new Map(users);
  const platform: Omit<RoomPlatform, "webinarStreams"> = {
    roomStore: store,
    media,
    forwarding,
    attempts: new Attempts(),
    memory: new Shares(300_000_000),
    turns: new Turns(),
    webinarDocuments: new WebinarDocuments(folder),
    liveScoreCards: "https://scores.example.com",
    games: new GameStreams(streamKeys, liveStreams, new StreamViewers(liveStreams, forwarding)),
    runningPolls: new RunningPolls(new PollStore(database), "guest@vimo.test"),
    captionSourceOf: () => "english",
    userOfToken: async (token) => {
      if (token === slowToken) await setTimeout(50);
      return sessions.get(token) ?? null;
    },
    eventByNumber: (eventNumber) =>
      eventNumber === "100"
        ? ({ eventId: 7, eventNumber, userId: 1, layout: "square", ...stored } as EventRecord)
        : null,
    teamsOf: () =>
      ["101", "102"].map((eventNumber) => ({
        ...{ userId: 1, layout: "square", ...stored },
        ...{ eventNumber, tournamentNumber: "100", inviteEmaillist: "guest@vimo.test" },
      })),
    attendeeByAccessCode: (_eventNumber, code) => {
      const email = registered.get(code);
      return email ? { email, name: "", code, isPresenter: false } : null;
    },
    forgetChatFiles: () => {},
    forgetDrawnQuestions: () => {},
    forgetLinkVotes: () => {},
  };
  const people: Person[] = [];
  let stored = event;
  let port = 0;
  let runningEvents: Rooms;
  let webinarStreams: WebinarStreams;
  let stop = () => Promise.resolve();

  async function start() {
    const http = createServer();
    const server = new Server(http, socketOptions(new Shares(10_000)));
    webinarStreams = new WebinarStreams(new Seal(new Uint8Array(32), "live streams"));
    const rooms = serveRooms(server, { ...platform, webinarStreams }, { ...roomTimes, arrivals: 0, ...times });
    runningEvents = rooms;
    await new Promise<void>((ready) => http.listen(port, "127.0.0.1", ready));
    port = (http.address() as AddressInfo).port;
    stop = async () => {
      rooms.suspend();
      await server.close();
    };
  }
  await start();

  const person = (peerId: string, options: PersonOptions = {}) => {
    const newcomer = new Person(port, peerId, options);
    people.push(newcomer);
    return newcomer;
  };

  return {
    store,
    media,
    webinarDocuments: platform.webinarDocuments,
    games: platform.games,
    /** Webinars' streams of this back end. */
    webinarStreams: () => webinarStreams,
    /** What the platform around the rooms calls. */
    runningEvents: () => runningEvents,
    person,
    endSession: (token: string) => sessions.delete(token),
    /** Lets the newcomer prove their address. */
    verifyNewcomer: () => sessions.set(newcomerToken, { ...newcomer, isEmailVerify: true }),
    /** Changes the event as its host does on the dashboard. */
    save: (changes: Partial<EventRecord>) => {
      stored = { ...stored, ...changes };
      runningEvents.follow("100");
    },
    /** Brings the host and two guests into the room. */
    meet: async () => {
      const trio = { host: person("host0000", { token: hostToken }), ana: person("ana00000"), bo: person("bo000000") };
      for (const one of Object.values(trio)) await one.join();
      return trio;
    },
    /** Restarts the back end, as after an earlier version that kept some fields under other names. */
    restart: async (earlierNames: Record<string, string> = {}) => {
      await stop();
      for (const names of Object.entries(earlierNames).map((pair) => pair.map((name) => `"${name}":`))) {
        database.prepare("UPDATE rooms SET state = replace(state, ?, ?)").run(...names);
        database.prepare("UPDATE roomEntries SET item = replace(item, ?, ?)").run(...names);
      }
      await start();
    },
    close: async () => {
      for (const { socket } of people) socket.disconnect();
      await stop();
      rmSync(folder, { recursive: true });
    },
  };
}

interface PersonOptions {
  token?: string | null;
  passcode?: string;
  accessCode?: string;
  secret?: string;
  device?: DeviceKind;
}

export interface Notice {
  type: string;
  data: unknown;
}

/** All notices of a message: on a busy machine many come as one. */
export const noticesIn = (notice: Notice) =>
  notice.type === SEVERAL_NOTIFICATIONS ? (notice.data as Notice[]) : [notice];

/** A record as pages read it. */
const whole = (told: PeerRecord): PeerRecord => ({ ...newPeerRecord(told.id, told.displayName), ...told });

/** A page in a room, which asks and remembers what it was told. */
export class Person {
  readonly id: string;
  readonly socket: Socket;
  readonly told: Notice[] = [];
  readonly #options: PersonOptions;

  constructor(port: number, id: string, options: PersonOptions) {
    this.id = id;
    this.#options = options;
    const query = { roomId: "100", peerId: id, passcode: options.passcode ?? "", accessCode: options.accessCode ?? "" };
    this.socket = io(`http://127.0.0.1:${String(port)}`, {
      query,
      forceNew: true,
      transports: ["websocket"],
      reconnectionDelay: 20,
      reconnectionDelayMax: 50,
    });
    this.socket.on(SOCK_NOTIFICATION, (notice: Notice) => {
      // A page isn't told of its own coming and going, though everybody else is in one message.
      const isMe = ({ type, data }: Notice) =>
        (type === "newPeer" && (data as PeerRecord).id === id) ||
        (type === "peerClosed" && (data as { peerId: string }).peerId === id);
      this.told.push(...noticesIn(notice).filter((notice) => !isMe(notice)));
    });
  }

  /** Sends a request as a page does, whatever the types say. */
  async send(name: string, ...payload: unknown[]) {
    return (await this.socket.timeout(patience).emitWithAck(name, ...payload)) as Answer;
  }

  async ask<N extends RequestName>(name: N, ...payload: RequestArguments<N>) {
    const answer = await this.send(name, ...payload);
    if (!answer.success) throw new Error(`${name}: ${answer.error}`);
    return answer;
  }

  /** Breaks the connection without a goodbye. Resolves when it is back. */
  async losesConnection() {
    this.socket.io.engine.close();
    await this.reconnects();
  }

  reconnects() {
    return new Promise<void>((done) => this.socket.once("connect", done));
  }

  get registration() {
    const { token = null, passcode = null, accessCode = null, secret = secretOf(this.id) } = this.#options;
    const peerDisplayName = `Person ${this.id}`;
    const registration = { peerId: this.id, peerDisplayName, isNewEvent: true, roomId: "100", secret };
    return { ...registration, password: passcode, accessCode, token };
  }

  /** What this page sends along with calls and files. */
  get place() {
    return { eventId: "100", peerId: this.id, secret: this.registration.secret };
  }

  register() {
    return this.send("REGISTER_PEER", this.registration);
  }

  async join({ isViewOnly = false } = {}) {
    const registered = await this.register();
    if (!registered.success) throw new Error(registered.error);
    return this.#enter(isViewOnly);
  }

  /** Resolves when this page is let in from a locked lobby. */
  async isLetIn() {
    await this.hears("letIn");
    return this.#enter();
  }

  async #enter(isViewOnly = false) {
    const { rtpCapabilities } = (await this.ask("getRouterRtpCapabilities")).data as {
      rtpCapabilities: Record<string, unknown>;
    };
    const device = { flag: this.#options.device ?? DeviceKind.Web };
    const snapshot = (await this.ask("joinRoom", { device, rtpCapabilities, isViewOnly })).data as RoomSnapshot;
    const { me, peers = [] } = snapshot;
    return { ...snapshot, ...(me && { me: whole(me) }), peers: peers.map(whole) };
  }

  /** Begins to send something, over a connection of its own. */
  async produce(kind: "audio" | "video", sourceType: ProducerKind) {
    const { id: transportId } = (await this.ask("createWebRtcTransport", { direction: "send" })).data as { id: string };
    const codec =
      kind === "audio"
        ? { mimeType: "audio/opus", payloadType: 111, clockRate: 48000, channels: 2 }
        : { mimeType: "video/VP8", payloadType: 96, clockRate: 90000 };
    const rtpParameters = { mid: "1", codecs: [codec], encodings: [{ ssrc: 1 }] };
    return this.send("produce", { transportId, kind, rtpParameters, appData: { sourceType } });
  }

  /** The next notification of a kind, or one that came since the last call of `forget`. */
  async hears<N extends NotificationName>(type: N): Promise<NotificationData<N>> {
    const found = () => this.told.find((message) => message.type === type);
    for (let waited = 0; !found() && waited < patience; waited += 5) await setTimeout(5);
    const message = found();
    if (!message) throw new Error(`${this.id} did not hear ${type}`);
    return message.data as NotificationData<N>;
  }

  /** Everything of a kind that was sent to this page so far. */
  async heard(type: NotificationName) {
    await this.send("getRoomStatus");
    return this.told.filter((message) => message.type === type).map(({ data }) => data);
  }

  forget() {
    this.told.length = 0;
  }
}
