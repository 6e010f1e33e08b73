import * as v from "valibot";
import { filmKinds, ProducerKind } from "../../protocol/enumerations.ts";
import { consumers } from "../../protocol/room/consumers.ts";
import { hears, maySee, type RoomSound } from "../../protocol/room/hearing.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { floorOf } from "../../protocol/room/rules.ts";
import { payersOf } from "../brakes/attempts.ts";
import { type Forwarding, rank } from "../media/forwarding.ts";
import type { MediaConsumer } from "../media/media-engine.ts";
import type { Groups } from "./groups.ts";
import type { Hearing } from "./hearing.ts";
import { hosts, inside, type Member, outsideToo } from "./member.ts";
import { openStream } from "./open-stream.ts";
import type { Producers, Sent } from "./producers.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

interface Received {
  receiver: Member;
  sent: Sent;
  consumer: MediaConsumer;
  /** Whether the page wants it now. */
  isWanted: boolean;
  /** The size that the page wants, from 0 on, or undefined until it has said so. */
  size?: number;
  /** For a picture that flows: gives back its place. */
  leave: (() => void) | null;
}

/**
 * Milliseconds in which a page says its size after a picture has come, also a phone that comes into a crowd on a slow
 * line. Without a word it gets the largest, which its sender may have to make for it alone.
 */
const saidWithin = 5000;

/** How many neighbours are kept for each person. */
const mostNeighbours = 100;
const keptNeighbours = v.optional(v.record(v.string(), v.array(v.string())), {});

const isCamera = ({ kind }: Sent) => kind === ProducerKind.Webcam;
const isFull = ["More people can't be seen here now.", "FULL"] as const;
const notSending = ["This person does not send this any more.", "NOT_SENDING"] as const;

/** What comes first on a slow line, by its rank. */
const weights = { [rank.camera]: 1, [rank.speaker]: 2, [rank.show]: 8 };

/** All that people receive of each other. */
export class Consumers implements Topic {
  readonly #room: Room;
  readonly #hearing: Hearing;
  readonly #producers: Producers;
  readonly #forwarding: Forwarding;
  /** Whom pictures count for, from the widest circle to the room. */
  readonly #payers: readonly string[];
  readonly #received = new Map<string, Received>();
  /** Consumers by what was sent and who receives it: a crowd has a hundred thousand. */
  readonly #receivers = new WeakMap<Sent, Map<Member, Received>>();
  /** Whom each person doesn't hear through the room, by their ids, as they sit side by side. */
  readonly #neighbours = new Map<string, Set<string>>();

  /** Whoever only watches receives the film, and so needs these. */
  readonly rights = {
    connectConsumer: outsideToo,
    pauseConsumer: outsideToo,
    resumeConsumer: outsideToo,
    setConsumerPreferredLayers: outsideToo,
    setConsumersPreferredLayers: outsideToo,
    changeEchoCancellationState: inside,
    getConsumerStats: outsideToo,
    getDataConsumerStats: inside,
    setNetworkThrottle: inside,
    resetNetworkThrottle: inside,
  } satisfies Rights<typeof consumers.requests>;

  readonly changesNothing = [
    "connectConsumer",
    "pauseConsumer",
    "resumeConsumer",
    "setConsumerPreferredLayers",
    "setConsumersPreferredLayers",
    "getConsumerStats",
    "getDataConsumerStats",
    "setNetworkThrottle",
    "resetNetworkThrottle",
  ] satisfies (keyof typeof consumers.requests)[];

  constructor(
    room: Room,
    groups: Groups,
    hearing: Hearing,
    producers: Producers,
    forwarding: Forwarding,
    payer: string,
  ) {
    this.#forwarding = forwarding;
    this.#payers = [...payersOf(payer).reverse(), room.id];
    this.#room = room;
    this.#hearing = hearing;
    this.#producers = producers;
    const closeForbidden = () => {
      const { sound } = hearing;
      for (const { receiver, sent, consumer } of [...this.#received.values()])
        if (!this.#mayReceive(receiver, sent, sound)) consumer.close();
    };
    groups.moved.add(closeForbidden);
    room.sightChanged.add(closeForbidden);
    room.roleChanged.add(closeForbidden);
    producers.privacyChanged.add(closeForbidden);
    hearing.changed.add(() => {
      const { sound } = hearing;
      for (const received of this.#received.values()) this.#adjust(received, sound);
    });
    producers.paused.add((sent) => this.#tellReceivers(sent, "consumerPaused"));
    producers.resumed.add((sent) => this.#tellReceivers(sent, "consumerResumed"));
    room.forgotten.add(({ id }) => this.#forgetNeighboursOf(id));
  }

  readonly requests = {
    connectConsumer: (me, { peerId, connectionType }) => {
      const sent = this.#producers.of(peerId, connectionType) ?? refuse(...notSending);
      return openStream(
        () => this.#transportFor(me, sent),
        (transport) => transport.consume(sent.producer, me.rtpCapabilities ?? {}),
        (consumer) => {
          const receivers = this.#receiversOf(sent);
          receivers.get(me)?.consumer.close();
          const { id, producerId, kind, rtpParameters, type } = consumer;
          const received: Received = { receiver: me, sent, consumer, isWanted: false, leave: null };
          this.#received.set(id, received);
          receivers.set(me, received);
          consumer.closed.add(() => {
            this.#received.delete(id);
            received.isWanted = false;
            this.#countSize(received);
            received.leave?.();
            if (receivers.get(me) === received) receivers.delete(me);
            this.#room.tell(me, "consumerClosed", { consumerId: id });
          });
          const appData = { peerId, sourceType: connectionType };
          const { sizes } = sent;
          return { id, producerId, kind, rtpParameters, type, producerPaused: sent.producer.paused, appData, sizes };
        },
      );
    },
    pauseConsumer: (me, { consumerId }) => this.#want(this.#own(me, consumerId), false),
    resumeConsumer: (me, { consumerId }) => this.#want(this.#own(me, consumerId), true),
    setConsumerPreferredLayers: (me, { consumerId, ...layers }) => this.#prefer(this.#own(me, consumerId), layers),
    setConsumersPreferredLayers: (me, { consumersLayerData }) => {
      // A consumer that has closed meanwhile is skipped, so that the others get their layers.
      for (const { consumerId, ...layers } of consumersLayerData) {
        const received = this.#received.get(consumerId);
        if (received?.receiver === me) this.#prefer(received, layers);
      }
    },
    changeEchoCancellationState: (me, { peerId, isBeside }) => {
      const neighbour = this.#room.person(peerId);
      const isNeighbour = isBeside ?? !this.#neighboursOf(me.id).has(neighbour.id);
      // Only hosts decide whom they don't hear: else somebody could shout at all but them.
      const isForBoth = !isNeighbour || hosts(me) || !hosts(neighbour);
      const listeners = isForBoth ? [me, neighbour] : [me];
      const changes = listeners
        .map((listener) => [listener.id, listener === me ? neighbour.id : me.id] as const)
        .filter(([listener, speaker]) => this.#neighboursOf(listener).has(speaker) !== isNeighbour);
      if (isNeighbour) for (const [listener] of changes) this.#makeRoomBeside(listener);
      for (const change of changes) this.#turnMark(...change);
    },
    getConsumerStats: (me, { consumerId }) => this.#own(me, consumerId).consumer.stats(),
    getDataConsumerStats: () => refuse("This is not received any more.", "CONSUMER_GONE"),
    setNetworkThrottle: () => refuse("This server has no network throttle.", "NOT_AVAILABLE"),
    resetNetworkThrottle: () => refuse("This server has no network throttle.", "NOT_AVAILABLE"),
  } satisfies Handlers<typeof consumers.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    return me ? { neighbours: [...(this.#neighbours.get(me.id) ?? [])] } : {};
  }

  keep(): v.InferInput<typeof keptNeighbours> {
    return Object.fromEntries([...this.#neighbours].map(([id, neighbours]) => [id, [...neighbours]]));
  }

  restore(_snapshot: RoomSnapshot, kept: unknown) {
    for (const [id, neighbours] of Object.entries(v.parse(keptNeighbours, kept)))
      this.#neighbours.set(id, new Set(neighbours));
  }

  #transportFor(receiver: Member, sent: Sent) {
    if (this.#producers.of(sent.owner.id, sent.kind) !== sent) refuse(...notSending);
    if (!this.#mayReceive(receiver, sent, this.#hearing.sound)) refuse("This is not for you to see.", "NOT_ALLOWED");
    if (sent.producer.kind === "video" && !this.#forwarding.fits(this.#ownersOf(receiver), this.#rankOf(sent)))
      refuse(...isFull);
    const transport = this.#producers.receivingTransport(receiver);
    return transport && receiver.rtpCapabilities
      ? transport
      : refuse("The media connection was lost.", "TRANSPORT_GONE");
  }

  /** Whether somebody may receive this. Whoever only watches gets nothing but the film. */
  #mayReceive(receiver: Member, { kind, owner }: Sent, sound: RoomSound) {
    if (receiver.isViewer) return filmKinds.includes(kind);
    return this.#room.knows(receiver, owner) && maySee(receiver.record, owner.record, kind, sound);
  }

  #ownersOf = (receiver: Member) => [...this.#payers, receiver.id];

  #rankOf(sent: Sent, sound = this.#hearing.sound) {
    if (!isCamera(sent)) return rank.show;
    return floorOf(sent.owner.record, sound).length ? rank.speaker : rank.camera;
  }

  #want(received: Received, isWanted: boolean) {
    const { receiver, sent, consumer, leave } = received;
    if (!isWanted) leave?.();
    if (!isWanted) received.leave = null;
    else if (consumer.kind === "video")
      received.leave ??=
        this.#forwarding.take(this.#ownersOf(receiver), {
          rank: () => this.#rankOf(sent),
          end: () => consumer.close(),
        }) ?? refuse(...isFull);
    received.isWanted = isWanted;
    this.#adjust(received, this.#hearing.sound);
    this.#countSize(received);
    if (isWanted && sent.sizes > 1 && received.size === undefined)
      this.#room.after(saidWithin, () => {
        if (received.size === undefined) this.#prefer(received, { spatialLayer: sent.sizes - 1 });
      });
  }

  #prefer(received: Received, layers: { spatialLayer: number; temporalLayer?: number | undefined }) {
    const { sent, consumer } = received;
    // Older pages say of a screen how often it moves, and know two sizes of it: their larger one is the largest.
    const isOlder = layers.temporalLayer !== undefined && !isCamera(sent);
    const spatialLayer = isOlder && layers.spatialLayer ? sent.sizes - 1 : layers.spatialLayer;
    received.size = spatialLayer;
    consumer.setPreferredLayers({ ...layers, spatialLayer });
    this.#countSize(received);
  }

  #countSize(received: Received) {
    const { isWanted, size = 0, sent } = received;
    if (sent.sizes > 1) sent.wantedSizes.set(received, isWanted ? size : undefined);
  }

  /** Lets a stream flow or pauses it. A voice for others stays open, so that it is there at once when it is needed. */
  #adjust({ receiver, sent, consumer, isWanted }: Received, sound: RoomSound) {
    if (consumer.kind === "video") consumer.setWeight?.(weights[this.#rankOf(sent, sound)] ?? 1);
    const flows = isWanted && (sent.kind !== ProducerKind.Mic || hears(receiver.record, sent.owner.record, sound));
    if (flows && consumer.paused) consumer.resume();
    if (!flows && !consumer.paused) consumer.pause();
  }

  #tellReceivers(changed: Sent, notification: "consumerPaused" | "consumerResumed") {
    const isVoice = changed.kind === ProducerKind.Mic; // a page also shows as muted whom it has silenced itself
    for (const { receiver, consumer, isWanted } of this.#receiversOf(changed).values())
      if (isWanted || isVoice) this.#room.tell(receiver, notification, { consumerId: consumer.id });
  }

  #receiversOf(sent: Sent) {
    const known = this.#receivers.get(sent) ?? new Map<Member, Received>();
    this.#receivers.set(sent, known);
    return known;
  }

  #own(me: Member, consumerId: string) {
    const received = this.#received.get(consumerId);
    return received?.receiver === me ? received : refuse("This is not received any more.", "CONSUMER_GONE");
  }

  /** Turns round whether somebody hears another person. Their page does the same when it is told. */
  #turnMark(listener: string, peerID: string) {
    const neighbours = this.#neighboursOf(listener);
    if (!neighbours.delete(peerID)) neighbours.add(peerID);
    this.#room.tellEach([listener], "echoCancellationStateChanged", { peerID });
  }

  /** Forgets a neighbour who has left where there are too many: a guest could come again and again on new pages. */
  #makeRoomBeside(peerId: string) {
    const neighbours = this.#neighboursOf(peerId);
    if (neighbours.size < mostNeighbours) return;
    const peerID = [...neighbours].find((id) => !this.#room.members.has(id));
    if (peerID === undefined) refuse("Too many people would sit next to you.", "TOO_MANY");
    this.#turnMark(peerId, peerID);
    this.#neighboursOf(peerID).delete(peerId);
  }

  #neighboursOf(peerId: string) {
    const known = this.#neighbours.get(peerId) ?? new Set();
    this.#neighbours.set(peerId, known);
    return known;
  }

  #forgetNeighboursOf(peerID: string) {
    this.#neighbours.delete(peerID);
    for (const [listener, neighbours] of this.#neighbours) if (neighbours.has(peerID)) this.#turnMark(listener, peerID);
  }
}
