/*
 * Works out from the room's state who and what is on the stage, and asks for other people's
 * pictures at the size they are shown. `collectSources` keeps its last result, which bridges a
 * lost connection and tells `wishFor` whose voices are needed. So collect first, arrange the
 * tiles, then wish for them. `release` drops the stage and the wishes when nothing shows it any
 * more.
 */
import { inject, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { MediaActions } from "../../room/control-bar/media-actions.ts";
import { everyone, PictureWishes } from "../../room/client/picture-wishes.ts";
import { ShownWidths } from "../../room/client/shown-widths.ts";
import { speakersOf } from "../../room/groups/room-places.ts";
import { RoomClient } from "../../room/room-client.ts";
import type { Person } from "../../room/tiles/person-tile.ts";
import type { CompositorSource, Stage, StageTile } from "./stage-layout.ts";

/** Milliseconds that everything takes to be there after coming back into the room. */
const patience = 5000;

/**
 * Cameras are sorted by their role's index here. The sort is stable, so people of the same role
 * keep the order they came in, with me before the others.
 */
const order: CompositorSource["role"][] = ["host", "cohost", "presenter", "guest"];

/** The widest places for cameras of 320 and 640 points. Wider ones need 1280. */
const sharpUpTo = [360, 720];

/**
 * A track that has ended counts as none, so a source never carries a dead one from here.
 */
const live = (track: MediaStreamTrack | null | undefined) => (track?.readyState === "live" ? track : null);

/** The people and things that a stage shows, for the webinar's own stream or for other people. */
@Service()
export class StageSources {
  readonly roomClient = inject(RoomClient);
  readonly #media = inject(MediaActions);
  readonly #wishes = inject(PictureWishes);
  readonly #widths = inject(ShownWidths);
  #stage: Stage = { share: null, cameras: [], sound: null };
  /**
   * The last time at which the room was seen disconnected. With -Infinity the time since then is
   * infinite, so a first call while connected doesn't count as coming back.
   */
  #goneUntil = -Infinity;
  /**
   * The wishes in force by id, each with its size and the function that ends it.
   */
  readonly #wished = new Map<string, { camera: number | undefined; end: () => void }>();

  /** The sources now. While the connection is lost, the stage stays as it was, except for what I switch off. */
  collectSources(now: number, people: readonly Person[] = speakersOf(this.roomClient)): Stage {
    const room = this.roomClient;
    if (room.status !== "connected") this.#goneUntil = now;
    const isBack = now - this.#goneUntil < patience;
    // Just after the connection returns, the list of people can still be empty. If it was last
    // seen lost at 10000, an empty list is ignored until 15000, and from then on it is believed.
    if (room.status !== "connected" || (isBack && !people.length)) {
      // Changes my source in place, so the kept stage shows at once that my camera or microphone
      // is off.
      if (this.#myPlace) Object.assign(this.#myPlace, this.#mine());
      return this.#stage;
    }
    // In the list of people, null stands for me.
    const me = people.includes(null) ? [this.#me()] : [];
    const others = people.flatMap((peer) => (peer ? this.#peer(peer) : []));
    const cameras = [...me, ...others].sort((one, other) => order.indexOf(one.role) - order.indexOf(other.role));
    // A share may return later than the people, so the previous one holds its place during the
    // same 5 seconds.
    const share = this.#share() ?? (isBack ? this.#stage.share : null);
    this.#stage = { share, cameras, sound: live(room.ME_presentationAudioTrack) };
    return this.#stage;
  }

  /** Asks for each picture in the size of its place, which may be larger than its tile here, and for all voices. */
  wishFor(tiles: readonly Pick<StageTile, "src" | "box">[]) {
    // Everybody on the stage gets an entry, even those without a tile, as they are still heard.
    // The tiles then fill in the widths.
    const places = new Map<string, number | undefined>(this.#stage.cameras.map(({ id }) => [id, undefined]));
    if (tiles.length) places.set(everyone, undefined);
    for (const { src, box } of tiles) places.set(src.id, box.w);
    for (const [id, { end }] of this.#wished) {
      if (places.has(id)) continue;
      end();
      this.#wished.delete(id);
    }
    for (const [id, width] of places) {
      // The tiles also bring the ids of shares, for which there is no peer and so no wish.
      if (id !== everyone && !this.roomClient.peerOf(id)) continue;
      // Counts the limits that the width exceeds: 300 or 360 gives 1, 500 gives 2 and 900 gives 3.
      // Without a width it stays undefined.
      const camera = width && 1 + sharpUpTo.filter((most) => width > most).length;
      const before = this.#wished.get(id);
      if (before && before.camera === camera) continue;
      // The new wish is made before the old one ends, so there is no moment in which nobody wants
      // the picture.
      this.#wished.set(id, { camera, end: this.#wishes.wish(id, { camera, goesOut: true }) });
      before?.end();
    }
    // A share has no wish. Its width is reported for its track instead, with this object as the
    // one who shows it.
    const shared = tiles.find(({ src }) => src.isShare);
    if (shared?.src.track) this.#widths.show(this, shared.src.track, shared.box.w);
    else this.#widths.end(this);
  }

  release() {
    // The stage has to be emptied first, because `wishFor` would otherwise keep a wish for each of
    // its cameras.
    this.#stage = { share: null, cameras: [], sound: null };
    this.wishFor([]);
    this.#goneUntil = -Infinity;
  }

  get #myPlace() {
    return this.#stage.cameras.find(({ id }) => id === "me");
  }

  #me(): CompositorSource {
    const { ME_me: me } = this.roomClient;
    return {
      id: "me",
      label: me?.displayName || "Host",
      role: me ? roleOf(me) : "guest",
      isShare: false,
      speaking: false,
      ...this.#mine(),
    };
  }

  /** My own source, with what my bar shows as switched on. */
  #mine() {
    const { ME_videoTrack, ME_audioTrack } = this.roomClient;
    const { isMicOn, isCameraOn } = this.#media;
    return {
      hasPicture: isCameraOn,
      track: isCameraOn ? live(ME_videoTrack) : null,
      sound: isMicOn ? live(ME_audioTrack) : null,
      muted: !isMicOn,
    };
  }

  #peer(peer: PeerRecord): CompositorSource {
    const room = this.roomClient;
    const { id, displayName: label, isProducingVideo, isProducingAudio } = peer;
    const before = this.#stage.cameras.find((source) => source.id === id);
    // Somebody the room reports as missing keeps the last source, tracks included, but can't be
    // marked as speaking.
    if (before && room.isMissing(id)) return { ...before, speaking: false };
    return {
      id,
      label,
      role: roleOf(peer),
      isShare: false,
      hasPicture: isProducingVideo,
      track: live(room.PS_peersVideoTracks[id]),
      sound: isProducingAudio ? live(room.PS_peersAudioTracks[id]) : null,
      muted: !isProducingAudio,
      speaking: false,
    };
  }

  /**
   * The first that applies wins: my own screen, then the first shared screen, then the
   * presentation.
   */
  #share(): CompositorSource | null {
    const room = this.roomClient;
    const shown = (id: string, label: string, track: MediaStreamTrack | null): CompositorSource => ({
      id,
      label,
      track,
      sound: null,
      role: "share",
      isShare: true,
      hasPicture: true,
      muted: false,
      speaking: false,
    });
    const own = room.ME_shareState ? live(room.ME_secondVideoTrack) : null;
    if (own) return shown("my screen", "Screen", own);
    const [first] = this.#sharedScreens;
    const theirs = live(first?.videoTrack);
    if (first && theirs) {
      const name = room.peerOf(first.peerId)?.displayName;
      return shown(`screen ${first.peerId}`, name ? `${name}'s screen` : "Screen", theirs);
    }
    const presented = live(room.ME_presentationVideoTrack);
    // An awaited presenter already gets a share without a track, which keeps the layout from
    // jumping when the picture comes.
    return presented || room.awaitedPresenter ? shown("presentation", "Presentation", presented) : null;
  }

  /** The shared screens to show. In a webinar those of its audience only while nothing is presented. */
  get #sharedScreens() {
    const room = this.roomClient;
    if (room.Event_mode !== EventKind.Webinar) return room.ME_shareScreenPeerList;
    if (room.hasPresentation || room.awaitedPresenter) return [];
    return Object.entries(room.PS_peersSScreenTracks).map(([peerId, videoTrack]) => ({ peerId, videoTrack }));
  }
}

/**
 * Somebody with several roles gets the highest: a host who also presents is a host.
 */
function roleOf({
  isHost,
  isCoHost,
  isWebinarPresenter,
}: Pick<PeerRecord, "isHost" | "isCoHost" | "isWebinarPresenter">) {
  if (isHost) return "host";
  if (isCoHost) return "cohost";
  return isWebinarPresenter ? "presenter" : "guest";
}
