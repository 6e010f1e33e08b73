import { ChangeDetectionStrategy, Component, DestroyRef, type DoCheck, inject, type OnDestroy } from "@angular/core";
import { hears } from "../../../protocol/room/hearing.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { RoomClient } from "../room-client.ts";
import { MediaTrack } from "../tiles/media-track.ts";

/** Plays the voices of everybody whom I hear, with or without a tile. */
@Component({
  selector: "room-voices",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MediaTrack],
  template: `
    @for (peer of heard; track peer.id) {
      <audio
        [attr.data-peer]="peer.displayName"
        [mediaTrack]="room.PS_peersAudioTracks[peer.id]"
        [volume]="room.volumeOf(peer.id)"
      ></audio>
    }
    @if (silence) {
      <audio [mediaTrack]="silence"></audio>
    }
  `,
  styles: `
    :host {
      display: none;
    }
  `,
})
export class RoomVoices implements DoCheck, OnDestroy {
  readonly room = inject(RoomClient);
  readonly #life = inject(DestroyRef);
  heard: readonly PeerRecord[] = [];
  /** Plays on from the first voice, also without a line: next to a sound, Safari lets others begin without a press. */
  silence: MediaStreamTrack | undefined;

  ngDoCheck() {
    this.#play(this.room.PS_peers.filter(this.#isHeard));
  }

  ngOnDestroy() {
    this.#play([]);
  }

  /** Whether I hear somebody. A neighbour may be received for a stream of this page, but isn't played. */
  get #isHeard() {
    const { listener, roomSound, PS_peersAudioTracks } = this.room;
    return (peer: PeerRecord) =>
      listener !== null &&
      PS_peersAudioTracks[peer.id] !== undefined &&
      !peer.isEchoCancellationInProgress &&
      hears(listener, peer, roomSound);
  }

  #silentTrack() {
    const context = new AudioContext();
    this.#life.onDestroy(() => void context.close());
    return context.createMediaStreamDestination().stream.getAudioTracks()[0];
  }

  #play(heard: readonly PeerRecord[]) {
    const before = new Set(this.heard.map(({ id }) => id));
    this.heard = heard;
    if (heard.length) this.silence ??= this.#silentTrack();
    for (const { id } of heard) if (!before.delete(id)) this.room.changeSpeakingPeerTrackStatus(id, true);
    for (const id of before) this.room.changeSpeakingPeerTrackStatus(id, false);
  }
}
