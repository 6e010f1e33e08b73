/*
 * Lets a host see and edit the songs of one other person in a dialog. The list is asked for once
 * when the dialog opens, and is then replaced whenever the room reports a change for the same
 * peer. Additions and removals travel to the room as requests and leave the shown list untouched.
 */
import { ChangeDetectionStrategy, Component, inject, type OnInit } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import type { Song } from "../../../protocol/room/songs.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { RoomClient } from "../../room/room-client.ts";
import type { NewSong } from "./share-video-service.ts";
import { nextIdIn } from "./song-check.ts";
import { SongList } from "./song-list.ts";

interface Singer {
  peerId: string;
  name: string;
}

/** A host's view of somebody else's songs, which follows their changes. */
@Component({
  selector: "karaoke-song-link-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogModule, MatIcon, MatIconButton, SongList],
  template: `
    <h2 mat-dialog-title>Songs of {{ singer.name }}</h2>
    <mat-dialog-content>
      <song-list [owner]="singer.peerId" [songs]="playlistVideos" (added)="add($event)" (removed)="remove($event)" />
    </mat-dialog-content>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class KaraokeSongLinkDialogComponent implements OnInit {
  readonly singer = inject<Singer>(MAT_DIALOG_DATA);
  readonly #room = inject(RoomClient);
  readonly #toasts = inject(ToastService);
  playlistVideos: readonly Song[] = [];

  constructor() {
    // Subscribed in the constructor because takeUntilDestroyed() without an argument needs an
    // injection context. The subject isn't bound to one person, so changes to other people's lists
    // are dropped by comparing peer ids.
    this.#room._karaokeLinkUpdatePeerSubject.pipe(takeUntilDestroyed()).subscribe(({ peerId, link }) => {
      if (peerId === this.singer.peerId) this.playlistVideos = link;
    });
  }

  async ngOnInit() {
    this.playlistVideos = await this.#room.getKaraokeVideoLinkForPeer(this.singer.peerId);
  }

  async add(copied: NewSong | Promise<NewSong>) {
    // SongList hands over a promise while a link is still being copied, so the request waits until
    // the song has its address.
    const song = await copied;
    // A LOCAL song has an object URL as its source, which means nothing on another person's page.
    // The check also narrows the type to what saveTempListForPeer takes.
    if (song.type !== "YT") return;
    // Computed after the wait, as the list may have changed during the copy. With ids 1 and 4 in
    // it, the new song gets 5.
    const id = nextIdIn(this.playlistVideos);
    await this.#tellingRefusal(this.#room.saveTempListForPeer({ ...song, id }, this.singer.peerId));
  }

  async remove(id: number) {
    await this.#tellingRefusal(this.#room.deleteTempListForPeer(id, this.singer.peerId));
  }

  /** Shows the reason if the room refuses a change. The list itself changes when the room says so. */
  async #tellingRefusal(change: Promise<unknown>) {
    try {
      await change;
    } catch (error) {
      this.#toasts.toast(reasonOf(error, "The event doesn't answer. Try again"), ToastKind.Danger, 5000);
    }
  }
}
