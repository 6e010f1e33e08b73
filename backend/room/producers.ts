/*
 * Manages what people in a room send to its media router: the connections, the streams and the
 * data channels, each kept in a map by id with its owner. A page first creates and connects a
 * transport, then produces on it; requests that name an id are refused unless it belongs to the
 * sender. Starting, pausing, resuming and ending a stream go through `#show`, which updates the
 * sender's record and tells the others, while listeners such as `paused` and `ended` inform other
 * code. Streams are also closed from here when rights or groups change.
 */
import type { DtlsParameters, RtpParameters } from "mediasoup-client/types";
import { ProducerKind, sharedKinds } from "../../protocol/enumerations.ts";
import { mostPresenters } from "../../protocol/room/audience.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import { producers } from "../../protocol/room/producers.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { Listeners } from "../listeners.ts";
import { expectPage } from "../media/expect-page.ts";
import type {
  DataOptions,
  MediaData,
  MediaEngine,
  MediaProducer,
  MediaRouter,
  MediaTransport,
} from "../media/media-engine.ts";
import type { Audience } from "./audience.ts";
import type { Groups } from "./groups.ts";
import { hosts, type Member, outsideToo } from "./member.ts";
import { openStream } from "./open-stream.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import { endsWith, maySend } from "./sending.ts";
import type { Rights, Topic } from "./topic.ts";
import { WantedSizes } from "./wanted-sizes.ts";

/**
 * One stream that somebody sends, in `#sent` from the moment it is produced until its producer
 * closes. A paused one stays in there.
 */
export interface Sent {
  owner: Member;
  kind: ProducerKind;
  producer: MediaProducer;
  /** The number of sizes in which its picture comes. */
  sizes: number;
  wantedSizes: WantedSizes;
}

const flags = {
  [ProducerKind.Mic]: "isProducingAudio",
  [ProducerKind.Webcam]: "isProducingVideo",
  [ProducerKind.ShareScreen]: "isSharingScreen",
  [ProducerKind.PresentationAudio]: "isProducingPresentationAudio",
  [ProducerKind.PresentationVideo]: "isProducingPresentationVideo",
} as const;
/**
 * Kinds without an entry have no flag in the record; others hear of them only by the notice.
 */
const flagOf = (kind: ProducerKind) => (kind in flags ? flags[kind as keyof typeof flags] : undefined);

/** What a sender may show only to their own group. */
const privacies = {
  [ProducerKind.Webcam]: {
    flag: "isProducingPrivateVideo",
    feature: "isPrivateVideoEnabled",
    told: "peerPublicPrivateVideoModeChanged",
    refusal: "The host has disabled private video share.",
  },
  [ProducerKind.ShareScreen]: {
    flag: "isProducingPrivateShareScreen",
    feature: "isPrivateScreenShareEnabled",
    told: "peerPublicPrivateScreenShareModeChanged",
    refusal: "The host has disabled private screen share.",
  },
} as const;
/**
 * Undefined for kinds such as the microphone, which can't be limited to a group.
 */
const privacyOf = (kind: ProducerKind) => (kind in privacies ? privacies[kind as keyof typeof privacies] : undefined);

/** Data channels that one person may open. */
const mostDataChannels = 10;

/** Pictures on a webinar's stage: the host, the presenters and what is presented. */
const picturesOnStage = 1 + mostPresenters + 1;

/**
 * Only one person at a time may send each of these kinds.
 */
const sentByOne = [ProducerKind.PresentationAudio, ProducerKind.PresentationVideo, ...sharedKinds];
const screens: ProducerKind[] = [ProducerKind.ShareScreen, ProducerKind.PresentationVideo];

/** All that people send, and the connections that carry it. */
export class Producers implements Topic {
  /** Called when a sender shows something only to their own group, or to everyone again. */
  readonly privacyChanged = new Listeners();
  /**
   * These three pass the `Sent` entry; `ended` is called after it has left `#sent`.
   */
  readonly paused = new Listeners<[Sent]>();
  readonly resumed = new Listeners<[Sent]>();
  readonly ended = new Listeners<[Sent]>();
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #audience: Audience;
  readonly #router: MediaRouter;
  readonly #transports = new Map<string, { owner: Member; transport: MediaTransport }>();
  readonly #sent = new Map<string, Sent>();
  readonly #sentData = new Map<string, { owner: Member; producer: MediaData }>();

  /** Hosts see people who wait, so these may send. */
  readonly rights = {
    getRouterRtpCapabilities: outsideToo,
    createWebRtcTransport: outsideToo,
    connectWebRtcTransport: outsideToo,
    restartIce: outsideToo,
    produce: outsideToo,
    produceData: outsideToo,
    closeProducer: outsideToo,
    pauseProducer: outsideToo,
    resumeProducer: outsideToo,
    peerPublicPrivateVideoModeChanged: outsideToo,
    peerPublicPrivateScreenShareModeChanged: outsideToo,
    getTransportStats: outsideToo,
    getProducerStats: outsideToo,
    getDataProducerStats: outsideToo,
  } satisfies Rights<typeof producers.requests>;

  readonly changesNothing = [
    "getRouterRtpCapabilities",
    "createWebRtcTransport",
    "connectWebRtcTransport",
    "restartIce",
    "produceData",
    "closeProducer",
    "pauseProducer",
    "resumeProducer",
    "getTransportStats",
    "getProducerStats",
    "getDataProducerStats",
  ] satisfies (keyof typeof producers.requests)[];

  constructor(room: Room, groups: Groups, audience: Audience, media: MediaEngine) {
    this.#room = room;
    this.#groups = groups;
    this.#audience = audience;
    // Only a webinar gives the router a number of pictures; other rooms pass none.
    this.#router = media.openRoom(audience.isWebinar ? picturesOnStage : undefined);
    // Checks every stream against the rights as they are now, since a change of audience or group
    // can take them away. It works on a copy because closing takes entries out of `#sent`.
    const closeForbidden = () => {
      for (const { owner, kind, producer } of [...this.#sent.values()])
        if (!this.#maySend(owner, kind)) producer.close();
    };
    audience.changed.add(closeForbidden);
    groups.moved.add(closeForbidden);
    groups.merged.add(() => this.#endPrivate());
    // Media connections don't outlive the page's socket; a page that returns has to create new
    // ones.
    room.connectionLost.add((member) => this.#closeOf(member));
    room.closed.add(() => this.#router.close());
  }

  readonly requests = {
    getRouterRtpCapabilities: () => ({ rtpCapabilities: this.#router.rtpCapabilities }),
    createWebRtcTransport: async (me, { direction }) => {
      // Remembered before the wait, to notice afterwards if the page went away or came back on
      // another socket meanwhile. Its other connections were closed at that moment, so one stored
      // later would be left over.
      const { socket } = me;
      const transport = await this.#router.createTransport(direction);
      if (!socket || me.socket !== socket) {
        transport.close();
        refuse("The connection was lost.", "LOST"); // its page is back already, and has asked again
      }
      // A page has one connection each way. Another one is left over from a join that failed.
      for (const open of this.#transportsOf(me)) if (open.direction === direction) open.close();
      // Stored only after the loop, which would otherwise close the new connection as well.
      this.#transports.set(transport.id, { owner: me, transport });
      transport.closed.add(() => this.#transports.delete(transport.id));
      // The page comes back by itself and opens what it needs anew.
      transport.lost.add(() => me.socket?.conn.close());
      transport.flooded.add(() => this.#stopFlood(me, transport));
      return transport.parameters;
    },
    connectWebRtcTransport: async (me, { transportId, dtlsParameters }) => {
      const transport = this.#transport(me, transportId);
      await transport.connect(dtlsParameters as DtlsParameters);
      expectPage(this.#router, transport, me.identity.network, me);
    },
    restartIce: (me, { transportId }) => this.#transport(me, transportId).restartIce(),
    produce: (me, { transportId, kind, rtpParameters, appData: { sourceType, isPrivate } }) => {
      // Checks the rights and looks up the transport afresh at each call, so the answer fits the
      // moment at which `openStream` asks.
      const granted = () => {
        this.#expectMaySend(me, sourceType);
        if (isPrivate) this.#expectMayHide(sourceType);
        return this.#transport(me, transportId);
      };
      const options = { kind, rtpParameters: rtpParameters as RtpParameters };
      return openStream(
        granted,
        (transport) => transport.produce(options),
        (producer) => {
          // Left out, `isPrivate` keeps the flag as it was; false clears it. The flag is set
          // before others hear of the stream, so that they know from the start whom it is for.
          if (isPrivate !== undefined) this.#setPrivate(me, sourceType, isPrivate);
          // Producing the same kind again replaces the earlier stream. Closing that one shows the
          // status false, so it has to come before the true below.
          this.of(me.id, sourceType)?.producer.close();
          // Three encodings count as three sizes, a stream without a list of them as one.
          const sizes = rtpParameters.encodings?.length ?? 1;
          const wantedSizes = new WantedSizes(this.#room, sizes, (largest) => {
            // Guards against a wish that comes after the stream has ended, when there is nothing
            // left to resize.
            if (this.#sent.has(producer.id))
              this.#room.tell(me, "producerSizeWanted", { producerId: producer.id, largest });
          });
          const sent: Sent = { owner: me, kind: sourceType, producer, sizes, wantedSizes };
          this.#sent.set(producer.id, sent);
          // Cleans up whatever the reason for closing: the sender's request, a newer stream or a
          // lost right. The entry goes first, so listeners of `ended` don't find it in `#sent` any
          // more.
          producer.closed.add(() => {
            this.#sent.delete(producer.id);
            this.#show(me, sourceType, false);
            this.ended.call(sent);
          });
          producer.scored.add((score) => {
            // A score of 7 is sent as `[{ score: 7 }]`.
            this.#room.tell(me, "producerScore", { producerId: producer.id, score: [{ score }] });
          });
          this.#show(me, sourceType, true);
          return { id: producer.id };
        },
      );
    },
    produceData: (me, { transportId, sctpStreamParameters, label, protocol }) => {
      const options = { sctpStreamParameters, label, protocol } as DataOptions;
      const granted = () => {
        // Closed channels have left the map, so only open ones count: with 10 open the next is
        // refused, and closing one makes room.
        const open = [...this.#sentData.values()].filter(({ owner }) => owner === me);
        if (open.length >= mostDataChannels) refuse("You have too many data channels open.", "TOO_MANY");
        return this.#transport(me, transportId);
      };
      return openStream(
        granted,
        (transport) => transport.produceData(options),
        (producer) => {
          this.#sentData.set(producer.id, { owner: me, producer });
          producer.closed.add(() => this.#sentData.delete(producer.id));
          return { id: producer.id };
        },
      );
    },
    closeProducer: (me, { producerId }) => this.#own(me, producerId).producer.close(),
    pauseProducer: (me, { producerId }) => this.#pause(this.#own(me, producerId)),
    resumeProducer: (me, { producerId }) => {
      const sent = this.#own(me, producerId);
      // Checked again, as a host may have muted the sender, or somebody else may have begun to
      // present, since the pause.
      this.#expectMaySend(me, sent.kind);
      if (!sent.producer.paused) return;
      sent.producer.resume();
      this.#show(me, sent.kind, true);
      this.resumed.call(sent);
    },
    peerPublicPrivateVideoModeChanged: (me, { mode }) => this.#setPrivate(me, ProducerKind.Webcam, mode),
    peerPublicPrivateScreenShareModeChanged: (me, { mode }) => this.#setPrivate(me, ProducerKind.ShareScreen, mode),
    getTransportStats: (me, { transportId }) => this.#transport(me, transportId).stats(),
    getProducerStats: (me, { producerId }) => this.#own(me, producerId).producer.stats(),
    getDataProducerStats: (me, { dataProducerId }) => {
      const sent = this.#sentData.get(dataProducerId);
      return sent?.owner === me ? sent.producer.stats() : refuse("This is not sent any more.", "PRODUCER_GONE");
    },
  } satisfies Handlers<typeof producers.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    if (!me) return {};
    // A shared kind has one sender at most, so the kind can serve as the key to the owner's id.
    const shared = [...this.#sent.values()].filter(({ kind }) => sharedKinds.includes(kind));
    return { sharedSenders: Object.fromEntries(shared.map(({ owner, kind }) => [kind, owner.id])) };
  }

  get hasScreen() {
    // Paused screens count too, as they stay in `#sent`.
    return [...this.#sent.values()].some(({ kind }) => screens.includes(kind));
  }

  of(peerId: string, kind: ProducerKind) {
    // There is one match at most, since `produce` closes an earlier stream of the same kind.
    for (const sent of this.#sent.values()) if (sent.owner.id === peerId && sent.kind === kind) return sent;
    return undefined;
  }

  receivingTransport(me: Member) {
    return this.#transportsOf(me).find(({ direction }) => direction === "recv");
  }

  /** Silences somebody until their page has switched its microphone off. */
  silence(member: Member) {
    this.#pauseAll(member, "sound");
  }

  hide(member: Member) {
    // Pauses what runs now. What keeps it from being resumed is `isVideoDisabledByHost` in the
    // record, which isn't set here.
    this.#pauseAll(member, "video");
  }

  #pauseAll(member: Member, taken: "sound" | "video") {
    for (const sent of this.#sent.values())
      if (sent.owner === member && endsWith(sent.kind) === taken) this.#pause(sent);
  }

  #pause(sent: Sent) {
    // Pausing twice does nothing, so others aren't told again and `paused` isn't called again.
    if (sent.producer.paused) return;
    sent.producer.pause();
    this.#show(sent.owner, sent.kind, false);
    this.paused.call(sent);
  }

  #show(owner: Member, sourceType: ProducerKind, status: boolean) {
    const flag = flagOf(sourceType);
    if (flag) owner.record[flag] = status;
    this.#room.tellOthers(owner, "producerStatusChanged", { peerId: owner.id, sourceType, status });
  }

  #setPrivate(me: Member, kind: ProducerKind, mode: boolean) {
    const privacy = privacyOf(kind);
    if (!privacy) return;
    // Only hiding needs the feature; showing to everyone again is possible even after it was
    // switched off.
    if (mode) this.#expectMayHide(kind);
    // An unchanged mode ends here, without a notice or a call of `privacyChanged`.
    if (me.record[privacy.flag] === mode) return;
    me.record[privacy.flag] = mode;
    this.#room.tellOthers(me, privacy.told, { peerId: me.id, mode });
    this.privacyChanged.call();
  }

  /** Ends what was only for a group, as everybody would see it now. */
  #endPrivate() {
    for (const { owner, kind, producer } of [...this.#sent.values()]) {
      const privacy = privacyOf(kind);
      // Goes by the flag in the owner's record: a private webcam is closed, while the same
      // person's microphone goes on.
      if (!privacy || !owner.record[privacy.flag]) continue;
      producer.close();
      this.#room.tell(owner, "privateSharingEnded", { sourceType: kind });
    }
  }

  #expectMayHide(kind: ProducerKind) {
    const privacy = privacyOf(kind);
    if (privacy && !this.#groups.features[privacy.feature]) refuse(privacy.refusal, "PRIVATE_OFF");
  }

  /**
   * The order decides which reason is told: missing rights first, then what the host switched off,
   * then that another person presents.
   */
  #expectMaySend(me: Member, kind: ProducerKind) {
    if (!this.#maySend(me, kind)) refuse("You are not allowed to send this.", "NOT_ALLOWED");
    if (endsWith(kind) === "sound" && me.record.isMutedByHost) refuse("You are muted by the host.", "MUTED_BY_HOST");
    if (endsWith(kind) === "video" && me.record.isVideoDisabledByHost)
      refuse("The host has switched off your video.", "VIDEO_DISABLED_BY_HOST");
    // The sender's own stream is no obstacle, so they can replace or resume their presentation.
    if (sentByOne.includes(kind))
      for (const sent of this.#sent.values())
        if (sent.kind === kind && sent.owner !== me)
          refuse(`${sent.owner.name} is presenting already.`, "PRESENTATION_RUNNING");
  }

  #maySend(member: Member, kind: ProducerKind) {
    return maySend(member, kind, this.#groups, this.#audience);
  }

  #own(me: Member, producerId: string) {
    const sent = this.#sent.get(producerId);
    // Somebody else's id gets the same refusal as one that has ended.
    return sent?.owner === me ? sent : refuse("This is not sent any more.", "PRODUCER_GONE");
  }

  #transport(me: Member, transportId: string) {
    const open = this.#transports.get(transportId);
    return open?.owner === me ? open.transport : refuse("The media connection was lost.", "TRANSPORT_GONE");
  }

  #transportsOf(me: Member) {
    // Gives a new array, so callers may close what they find while looping, though that takes it
    // out of the map.
    return [...this.#transports.values()].flatMap(({ owner, transport }) => (owner === me ? transport : []));
  }

  /** Puts out whoever sends so much that nothing else arrives. Hosts only lose the connection. */
  #stopFlood(member: Member, transport: MediaTransport) {
    if (hosts(member)) {
      transport.close();
      return;
    }
    const { id, name } = member;
    this.#room.remove(member, "FLOODING");
    this.#room.warnHosts(`flood_${id}`, `${name} was removed: their page sent far more than others can receive.`);
  }

  /**
   * Covers both directions; each closed transport leaves the map through the listener that
   * `createWebRtcTransport` has set.
   */
  #closeOf(member: Member) {
    for (const transport of this.#transportsOf(member)) transport.close();
  }
}
