/*
 * Shows a list of videos with a form that adds a link or a file, and leaves the list itself to its
 * parent. Saving checks the input, emits the new song and clears the form, while removal is
 * emitted as an id. A link is emitted as a promise, since its copy takes time, and the form gets
 * its text back if that copy fails.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, type OnInit, Output } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatInputModule } from "@angular/material/input";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { MatRadioModule } from "@angular/material/radio";
import { EventKind } from "../../../protocol/enumerations.ts";
import { mostSongs, type Song } from "../../../protocol/room/songs.ts";
import { FileName } from "../../core/look/file-name.ts";
import { Named } from "../../core/look/named.ts";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";
import { RoomClient } from "../../room/room-client.ts";
import type { NewSong } from "./share-video-service.ts";
import { fileProblem, linkProblem, nameProblem } from "./song-check.ts";
import { SongRemote } from "./song-remote.ts";

/** Somebody's videos, and the form that adds one. */
@Component({
  selector: "song-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FileName,
    FormsModule,
    MatButton,
    MatIcon,
    MatIconButton,
    MatInputModule,
    MatProgressSpinner,
    MatRadioModule,
    Named,
  ],
  templateUrl: "./song-list.html",
  styleUrl: "./song-list.css",
})
export class SongList implements OnInit {
  readonly #remote = inject(SongRemote);
  readonly #settings = inject(PageSettingsRemote);
  @Input({ required: true }) songs: readonly Song[] = [];
  /** Whether the list takes files too, which only this computer has. */
  @Input() takesFiles = false;
  /** Whose list it is, or null for mine. */
  @Input() owner: string | null = null;
  /** Emits a new song, even while it is being copied, as the list may be closed by then. */
  @Output() readonly added = new EventEmitter<NewSong | Promise<NewSong>>();
  @Output() readonly removed = new EventEmitter<number>();

  readonly most = mostSongs;
  readonly word = inject(RoomClient).Event_mode === EventKind.Webinar ? "video" : "karaoke song";
  copiesVideos = true;
  isAdding = false;

  type: Song["type"] = "YT";
  name = "";
  link = "";
  file: File | null = null;
  formError: { name?: string | null; link?: string | null; local?: string | null } = {};
  /**
   * Has the shape of Material's ErrorStateMatcher, so a field counts as wrong by what the last
   * save found, not by whether it was touched.
   */
  readonly nameErrors = { isErrorState: () => !!this.formError.name };
  readonly linkErrors = { isErrorState: () => !!this.formError.link };

  async ngOnInit() {
    // The answer comes after the form is first shown, so until then links are offered. Without
    // copies the form switches to files.
    this.copiesVideos = (await this.#settings.getPageSettings()).copiesVideos;
    if (!this.copiesVideos) this.type = "LOCAL";
  }

  get isBlank() {
    return this.type === "YT" ? !this.name && !this.link : !this.file;
  }

  selectVideoFile(chooser: HTMLInputElement) {
    const [file] = chooser.files ?? [];
    chooser.value = ""; // the same file can be chosen again
    if (!file) return;
    // Null means that the file will do. A refused file leaves an earlier choice in place.
    this.formError.local = fileProblem(file);
    if (!this.formError.local) this.file = file;
  }

  discardTempList() {
    this.formError = {};
    this.name = this.link = "";
    this.file = null;
    this.isAdding = false;
  }

  /** The copies in progress for this list. */
  get underway() {
    // SongRemote holds the copies for all lists together, so they are told apart by owner, with
    // null for mine.
    return [...this.#remote.underway].filter(({ owner }) => owner === this.owner);
  }

  saveTempList() {
    if (this.type === "YT") this.#saveLink();
    else if (this.file) {
      // The URL keeps the file reachable until it is revoked. That falls to whoever takes the
      // song: ShareVideoService does it when the song is deleted or the list is forgotten.
      const src = URL.createObjectURL(this.file);
      this.#add({ type: "LOCAL", name: this.file.name, src, file: null });
    } else this.formError.local = "Choose a video file first.";
  }

  #saveLink() {
    const [name, file] = [this.name.trim(), this.link.trim()];
    // Copies in progress count as taken, or the same link could be added twice before the first is
    // done. Id 0 and the empty source only complete the type, as the checks read just type, name
    // and file.
    const known = [...this.songs, ...this.underway.map((song) => ({ ...song, type: "YT", id: 0, src: "" }) as const)];
    this.formError = { name: nameProblem(name, known, this.word), link: linkProblem(file, known) };
    if (this.formError.name || this.formError.link) return;
    const song = this.#remote.copy(name, file, this.owner);
    // Emitted before the copy is there, so the form is free for the next song at once.
    this.#add(song);
    song.catch(() => {
      // Puts the failed link back for another try, but only into a form still set to links and
      // empty, so that nothing typed meanwhile is overwritten.
      if (this.type === "YT" && this.isBlank) Object.assign(this, { isAdding: true, name, link: file });
    });
  }

  #add(song: NewSong | Promise<NewSong>) {
    this.added.emit(song);
    this.discardTempList();
  }
}
