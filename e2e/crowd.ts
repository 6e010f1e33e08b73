import type { Page } from "@playwright/test";
import { io, type Socket } from "socket.io-client";
import { RtpHeader } from "werift";
import { DeviceKind, ProducerKind } from "../protocol/enumerations.ts";
import type { Acknowledgement } from "../protocol/room/message.ts";
import {
  SEVERAL_NOTIFICATIONS,
  SOCK_NOTIFICATION,
  type NotificationData,
  type NotificationName,
  type RequestArguments,
  type RequestName,
} from "../protocol/room/room.ts";
import type { RtpFilm } from "../backend/streams/rtp-film.ts";
import type { MediaTransport } from "../backend/media/media-engine.ts";
import { connectMedia, dtlsParameters } from "./media/connection.ts";
import { type Meeting, switchGroupsOn } from "./meeting.ts";

type MediaConnection = Awaited<ReturnType<Extra["connectMedia"]>>;

/** A person without a browser: in the room for everyone else, with a camera that sends no picture. */
export class Extra {
  readonly id: string;
  /** By which their calls and files are known as theirs. */
  readonly secret = crypto.randomUUID();
  readonly #socket: Socket;
  /** Bytes of all messages that came. */
  received = 0;

  /** Lets somebody join. With the `token` of an account they are its user, such as the host. */
  static async join(url: string, { eventNumber, passcode }: Meeting, index: number, token: string | null = null) {
    const id = `extra${String(index).padStart(3, "0")}`;
    const socket = io(url, {
      query: { roomId: eventNumber, peerId: id, passcode },
      transports: ["websocket"],
      forceNew: true,
    });
    const extra = new Extra(id, socket);
    await extra.ask("REGISTER_PEER", {
      peerId: id,
      peerDisplayName: `Extra ${String(index)}`,
      isNewEvent: !!token, // a host opens the event
      roomId: eventNumber,
      password: passcode,
      accessCode: null,
      token,
      secret: extra.secret,
    });
    await extra.ask("joinRoom", { device: { flag: DeviceKind.Web }, rtpCapabilities: null, isViewOnly: false });
    return extra;
  }

  constructor(id: string, socket: Socket) {
    this.id = id;
    this.#socket = socket;
    socket.io.on("open", () =>
      socket.io.engine.on("data", (data: unknown) => (this.received += Buffer.byteLength(String(data)))),
    );
  }

  async ask<N extends RequestName>(name: N, ...payload: RequestArguments<N>) {
    const answer = (await this.#socket.emitWithAck(name, ...payload)) as Acknowledgement;
    if (!answer.success) throw new Error(`${name}: ${answer.error}`, { cause: answer.errorCode });
    return answer.data as { id: string };
  }

  hear<N extends NotificationName>(wanted: N, heard: (data: NotificationData<N>) => void) {
    const hearOne = ({ type, data }: { type: string; data: unknown }) => {
      if (type === SEVERAL_NOTIFICATIONS) (data as { type: string; data: unknown }[]).forEach(hearOne);
      if (type === wanted) heard(data as NotificationData<N>);
    };
    this.#socket.on(SOCK_NOTIFICATION, hearOne);
  }

  /** Sends anything, also what no page would, and resolves with the room's answer. */
  async send(name: string, payload: unknown) {
    return (await this.#socket.timeout(60_000).emitWithAck(name, payload)) as Acknowledgement;
  }

  /** Sends a payload that is JSON already, for what no library would write. Nobody waits for the answer. */
  write(name: string, json: string) {
    this.#socket.io.engine.write(`2["${name}",${json}]`);
  }

  /** A true media connection, for bytes that no browser would send through it. */
  async connectMedia() {
    const parameters = (await this.ask("createWebRtcTransport", { direction: "send" })) as MediaTransport["parameters"];
    const connecting = connectMedia(parameters);
    await this.ask("connectWebRtcTransport", { transportId: parameters.id, dtlsParameters });
    return { ...(await connecting), transportId: parameters.id };
  }

  async turnCameraOn() {
    const { id: transportId } = await this.ask("createWebRtcTransport", { direction: "send" });
    await this.#produceVideo(transportId, ProducerKind.Webcam, 1);
  }

  /** Shows everyone the film in this person's tile, with its sound if they speak. `slides` are what they present. */
  async show(film: RtpFilm, speaks: boolean, slides?: RtpFilm) {
    const connection = await this.connectMedia();
    await this.#sendPictures(connection, film, ProducerKind.Webcam, 1);
    if (slides) await this.#sendPictures(connection, slides, ProducerKind.PresentationVideo, 3);
    if (speaks) await this.#sendSounds(connection, film, ProducerKind.Mic, 2);
  }

  /** Sends the film as the studio's programme, which its broadcaster may do. */
  async broadcast(film: RtpFilm) {
    const connection = await this.connectMedia();
    await this.#sendPictures(connection, film, ProducerKind.StudioVideo, 1);
    await this.#sendSounds(connection, film, ProducerKind.StudioAudio, 2);
  }

  async #sendPictures({ transportId, sendMedia }: MediaConnection, film: RtpFilm, kind: ProducerKind, ssrc: number) {
    await this.#produceVideo(transportId, kind, ssrc);
    film.pictures.add(({ header, payload }) => sendMedia(new RtpHeader({ ...header, ssrc }), payload));
  }

  async #sendSounds({ transportId, sendMedia }: MediaConnection, film: RtpFilm, kind: ProducerKind, ssrc: number) {
    const codecs = [{ mimeType: "audio/opus", payloadType: 97, clockRate: 48_000, channels: 2 }];
    const rtpParameters = { codecs, encodings: [{ ssrc }] };
    await this.ask("produce", { transportId, kind: "audio", rtpParameters, appData: { sourceType: kind } });
    film.sounds.add(({ header, payload }) => sendMedia(new RtpHeader({ ...header, ssrc }), payload));
  }

  #produceVideo(transportId: string, sourceType: ProducerKind, ssrc: number) {
    const codecs = [{ mimeType: "video/VP8", payloadType: 96, clockRate: 90_000 }];
    return this.ask("produce", {
      transportId,
      kind: "video",
      rtpParameters: { codecs, encodings: [{ ssrc }] },
      appData: { sourceType },
    });
  }

  leave() {
    this.#socket.disconnect();
  }
}

export const crowd = (url: string, meeting: Meeting, count: number) =>
  Promise.all(Array.from({ length: count }, (_, index) => Extra.join(url, meeting, index)));

/** Spreads people over groups of one size. The first of them stay where they are. */
export async function spread(groups: number, people: readonly Extra[]) {
  const idOf = (group: number) => `group${String(group).padStart(3, "0")}`;
  for (const [index, extra] of people.entries()) {
    const group = index % groups;
    if (group === 0) continue;
    if (index < groups) await extra.ask("leaveAndCreateGroup", { myGid: idOf(0), newGid: idOf(group) });
    else await extra.ask("joinGroup", { id: idOf(group) });
  }
}

/** Switches groups on by the host's page and spreads people over them. */
export async function partInto(groups: number, host: Page, others: readonly Extra[]) {
  await switchGroupsOn(host);
  await spread(groups, others);
  await host
    .locator("all-groups path")
    .nth(groups - 1)
    .waitFor({ state: "attached" });
}
