import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, type OnInit, Output } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatInputModule } from "@angular/material/input";
import { MatRadioModule } from "@angular/material/radio";
import { EventKind } from "../../../protocol/enumerations.ts";
import { mostSongs, type Song } from "../../../protocol/room/songs.ts";
import { Named } from "../../core/look/named.ts";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";
import { reasonOf, unreachable } from "../../core/rest/remote.ts";
import { RoomClient } from "../../room/room-client.ts";
import type { NewSong } from "./share-video-service.ts";
import { fileProblem, linkProblem, nameProblem } from "./song-check.ts";
import { SongRemote } from "./song-remote.ts";

/** Somebody's videos, and the form that adds one. */
@Component({
  selector: "song-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatButton, MatIcon, MatIconButton, MatInputModule, MatRadioModule, Named],
  templateUrl: "./song-list.html",
  styleUrl: "./song-list.css",
})
export class SongList implements OnInit {
  readonly #remote = inject(SongRemote);
  readonly #settings = inject(PageSettingsRemote);
  @Input({ required: true }) songs: readonly Song[] = [];
  /** The list takes files too, which play on this computer. */
  @Input() takesFiles = false;
  @Output() readonly added = new EventEmitter<NewSong>();
  @Output() readonly removed = new EventEmitter<number>();

  readonly most = mostSongs;
  readonly word = inject(RoomClient).Event_mode === EventKind.Webinar ? "video" : "karaoke song";
  copiesVideos = true;
  isAdding = false;
  isSaveInProgress = false;

  type: Song["type"] = "YT";
  name = "";
  link = "";
  file: File | null = null;
  formError: { name?: string | null; link?: string | null; local?: string | null } = {};
  readonly nameErrors = { isErrorState: () => !!this.formError.name };
  readonly linkErrors = { isErrorState: () => !!this.formError.link };

  async ngOnInit() {
    this.copiesVideos = (await this.#settings.getPageSettings()).copiesVideos;
    if (!this.copiesVideos) this.type = "LOCAL";
  }

  get isBlank() {
    return this.type === "YT" ? !this.name && !this.link : !this.file;
  }

  selectVideoFile(chooser: HTMLInputElement) {
    const [file] = chooser.files ?? [];
    if (!file) return;
    this.formError.local = fileProblem(file);
    if (!this.formError.local) this.file = file;
  }

  discardTempList() {
    this.formError = {};
    this.name = this.link = "";
    this.file = null;
    this.isAdding = false;
  }

  async saveTempList() {
    if (this.type === "YT") await this.#saveLink();
    else if (this.file) {
      const src = URL.createObjectURL(this.file);
      this.#add({ type: "LOCAL", name: this.file.name, src, file: null });
    } else this.formError.local = "Choose a video file first.";
  }

  async #saveLink() {
    const [name, file] = [this.name.trim(), this.link.trim()];
    this.formError = { name: nameProblem(name, this.songs, this.word), link: linkProblem(file, this.songs) };
    if (this.formError.name || this.formError.link || this.isSaveInProgress) return;
    this.isSaveInProgress = true;
    try {
      this.#add({ type: "YT", name, src: await this.#remote.downloadYTVideo(file), file });
    } catch (error) {
      this.formError.link = reasonOf(error, unreachable);
    } finally {
      this.isSaveInProgress = false;
    }
  }

  #add(song: NewSong) {
    this.added.emit(song);
    this.discardTempList();
  }
}
