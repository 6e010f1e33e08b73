import { inject, Service } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { fromEvent, switchMap, timer } from "rxjs";
import { isSound, ProducerKind, sharedKinds } from "../../../protocol/enumerations.ts";
import { hears, maySee } from "../../../protocol/room/hearing.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { AudioModes } from "./audio-modes.ts";
import { Consumers, keyOf } from "./consumers.ts";
import { GroupList } from "./group-list.ts";
import { Peers } from "./peers.ts";
import { everyone, PictureWishes } from "./picture-wishes.ts";
import { RoomSession } from "./session.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";
import { VideoLayers } from "./video-layers.ts";

/** With so few people all voices are received, and held back by the room: whoever walks over is heard at once. */
const fewPeople = 100;
const pause = 1000;
const longPause = 10_000;
/** Milliseconds without anybody looking at the page before its pictures pause. */
const unseenPatience = 10_000;
/** Whether the browser tells that a film goes on in its small window. */
const tellsSmallWindow = "pictureInPictureElement" in document;

/** What people send, and the flags that say so. */
const sentKinds = [
  [ProducerKind.Mic, "isProducingAudio"],
  [ProducerKind.Webcam, "isProducingVideo"],
  [ProducerKind.ShareScreen, "isSharingScreen"],
  [ProducerKind.PresentationAudio, "isProducingPresentationAudio"],
  [ProducerKind.PresentationVideo, "isProducingPresentationVideo"],
] as const;

const programme: readonly ProducerKind[] = [ProducerKind.StudioVideo, ProducerKind.StudioAudio];

/** The last request about one stream. Until it is settled, no other is made about it. */
interface Question {
  refusals: number;
  isOpen: boolean;
}

interface KeptChoice {
  /** What the user has switched off here, by peer id. */
  offHere: Record<string, boolean>;
}

class ReceivingFields {
  /** People whose camera and screen I have switched off for myself. What this page sends to others still has them. */
  PS_peersVideoDisabledLocallyStatus: Record<string, boolean> = {};
  /** Whether I watch something of my own in place of a studio's programme. */
  hasOwnFilm = false;
}

/**
 * What is received. It follows from what holds now, and is compared with that at each redraw: so code that changes
 * something never asks for media, but notes what is wanted.
 */
@Service()
export class Receiving extends ReceivingFields implements Topic<KeptChoice> {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #groups = inject(GroupList);
  readonly #audio = inject(AudioModes);
  readonly #wishes = inject(PictureWishes);
  readonly #consumers = inject(Consumers);
  readonly #layers = inject(VideoLayers);
  readonly #stay = inject(Stay);
  /** Who sends what is shown to the whole room, by its kind. */
  readonly sharedSenders = new Map<ProducerKind, string>();
  readonly #questions = new Map<string, Question>();
  #isUnseen = false;
  #isRecorded = false;

  readonly notifications = {
    producerStatusChanged: ({ peerId, sourceType, status }) => {
      if (!sharedKinds.includes(sourceType)) return;
      if (status) this.sharedSenders.set(sourceType, peerId);
      else if (this.sharedSenders.get(sourceType) === peerId) this.sharedSenders.delete(sourceType);
    },
  } satisfies NotificationHandlers;

  constructor() {
    super();
    fromEvent(document, "visibilitychange")
      .pipe(
        switchMap(() => timer(document.hidden ? unseenPatience : 0)),
        takeUntilDestroyed(),
      )
      .subscribe(() => (this.#isUnseen = document.hidden));
  }

  applySnapshot({ sharedSenders = {} }: RoomSnapshot) {
    this.sharedSenders.clear();
    for (const [kind, peerId] of Object.entries(sharedSenders)) this.sharedSenders.set(kind as ProducerKind, peerId);
  }

  clear() {
    this.sharedSenders.clear();
    this.#questions.clear();
  }

  /** Forgets whom I have switched off. A lost connection or a reload, mine or theirs, doesn't change that. */
  forget() {
    Object.assign(this, new ReceivingFields());
  }

  keep() {
    return { offHere: this.PS_peersVideoDisabledLocallyStatus };
  }

  restore({ offHere = {} }: Partial<KeptChoice>) {
    this.PS_peersVideoDisabledLocallyStatus = offHere;
  }

  disablePeerVideoLocally(peerId: string) {
    this.PS_peersVideoDisabledLocallyStatus[peerId] = true;
  }

  enablePeerVideoLocally(peerId: string) {
    Reflect.deleteProperty(this.PS_peersVideoDisabledLocallyStatus, peerId);
  }

  /** Receives what is missing, and pauses what isn't needed. `isRecorded`: this page records what it shows. */
  look(isRecorded = false) {
    this.#isRecorded = isRecorded;
    const { listener, roomSound } = this.#audio;
    if (!listener || this.#session.status !== "connected" || !this.#consumers.canReceive) return;
    const { isViewOnlyMode } = this.#session;
    const people = isViewOnlyMode ? [] : this.#peers.PS_peers; // people who only watch get nothing but the film
    const areFew = people.length <= fewPeople;
    for (const peer of people)
      for (const [kind, mark] of sentKinds) {
        this.#consumers.markSent(peer.id, kind, peer[mark]);
        const isFar = kind === ProducerKind.Mic && !areFew && !hears(listener, peer, roomSound);
        if (!peer[mark] || !maySee(listener, peer, kind, roomSound)) this.#questions.delete(keyOf(peer.id, kind));
        else if (!isFar) this.#follow(peer.id, kind, this.#wants(peer, kind));
      }
    if (isViewOnlyMode || this.#groups.isAdmitted)
      for (const [kind, peerId] of this.sharedSenders) this.#follow(peerId, kind, this.#wantsShared(kind));
    this.#layers.fitLayers(this.#isSeen);
  }

  /** Whether somebody looks at this page, or will look at its recording. */
  get #isSeen() {
    return !this.#isUnseen || this.#isRecorded || !!document.pictureInPictureElement;
  }

  #wants({ id, iGroupId, isEchoCancellationInProgress }: PeerRecord, kind: ProducerKind) {
    const isOff = this.PS_peersVideoDisabledLocallyStatus[id] === true;
    const isSeen = this.#isSeen && !isOff;
    switch (kind) {
      case ProducerKind.Mic:
        return !isEchoCancellationInProgress || this.#wishes.goesOut(id);
      case ProducerKind.Webcam:
        return this.#wishes.isWanted(id, "camera", isSeen);
      case ProducerKind.ShareScreen:
        return (
          (!isOff && iGroupId === this.#groups.GS_myGroupId && (isSeen || this.#wishes.goesOut(everyone))) ||
          this.#wishes.isWanted(id, "screen", isSeen)
        );
      default:
        return this.#wantsShared(kind);
    }
  }

  #wantsShared(kind: ProducerKind) {
    if (this.hasOwnFilm && programme.includes(kind)) return false;
    return isSound(kind) || this.#isSeen || this.#wishes.goesOut(everyone) || !tellsSmallWindow;
  }

  /** Asks for one stream, or pauses it. The page is redrawn after the answer, and compares again. */
  #follow(peerId: string, kind: ProducerKind, isWanted: boolean) {
    const key = keyOf(peerId, kind);
    const consumer = this.#consumers.consumerOf(peerId, kind);
    if (consumer ? consumer.paused !== isWanted : !isWanted) this.#questions.delete(key);
    else if (!this.#questions.get(key)?.isOpen)
      void this.#ask(key, () => this.#consumers.bringConsumer(peerId, kind, isWanted));
  }

  /** Asks the room, and later again after a refusal: news may be on its way here, or the platform is full. */
  async #ask(key: string, ask: () => Promise<void>) {
    const question = this.#questions.get(key) ?? { refusals: 0, isOpen: true };
    this.#questions.set(key, question);
    question.isOpen = true;
    const { signal } = this.#stay;
    try {
      await ask();
      question.isOpen = false;
    } catch (error) {
      if (signal.aborted) return;
      console.warn(`[room] ${key}:`, error);
      const isLong = question.refusals++ > 0 || codeOf(error) === "FULL";
      this.#stay.after(isLong ? longPause : pause, () => (question.isOpen = false));
    }
  }
}
