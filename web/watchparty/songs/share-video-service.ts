import { inject, Service } from "@angular/core";
import { fromEvent, Subject, takeUntil } from "rxjs";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { NotificationData, NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { mostSongs, type Song } from "../../../protocol/room/songs.ts";
import { pauseInTyping } from "../../core/dialogs/pause-in-typing.ts";
import { insist } from "../../core/insist.ts";
import { ToastKind } from "../../core/toasts/toast-service.ts";
import { GroupList } from "../../room/client/group-list.ts";
import { Presentation } from "../../room/client/presentation.ts";
import { RoomSocket } from "../../room/client/room-socket.ts";
import { RoomSession } from "../../room/client/session.ts";
import { Stay } from "../../room/client/stay.ts";
import type { Topic } from "../../room/client/topic.ts";
import { nextIdIn } from "./song-check.ts";

/** A song without its id, before it is in a list. */
export type NewSong = Song extends infer One ? (One extends Song ? Omit<One, "id"> : never) : never;

/** The videos that I have ready to play to everyone, and what hosts do with other people's. */
@Service()
export class ShareVideoService implements Topic {
  readonly #socket = inject(RoomSocket);
  readonly #session = inject(RoomSession);
  readonly #presentation = inject(Presentation);
  readonly #groups = inject(GroupList);
  readonly #stay = inject(Stay);

  /** My own videos, each with a `src` that plays in this page. */
  playlistVideos: Song[] = [];

  /** Emits when a host has changed my list, or wants me to see it. */
  readonly _karaokeSettingDialogSubject = new Subject<void>();
  readonly _karaokeShareVideoDialogSubject = new Subject<void>();
  /** Emits to hosts when somebody's list has changed. */
  readonly _karaokeLinkUpdatePeerSubject = new Subject<NotificationData<"KaraokeChangeForPeerCase">>();

  readonly notifications = {
    saveTempListForPeerCase: ({ karaokeVideoURL }) => {
      this.#change(withAll(this.playlistVideos, this.#playable([karaokeVideoURL])));
      this.#announce(this._karaokeSettingDialogSubject);
      this.#session.activity.toast("<b>Host added Karaoke Song for you.</b>");
    },
    deleteTempListForPeerCase: ({ id }) => this.deleteItemFromList(id),
    openVideoLinkForPeerCase: () => this.#announce(this._karaokeSettingDialogSubject),
    openVideoShareForPeerCase: () => this.#announce(this._karaokeShareVideoDialogSubject),
    KaraokeChangeForPeerCase: (change) => this._karaokeLinkUpdatePeerSubject.next(change),
  } satisfies NotificationHandlers;

  #announce(dialog: Subject<void>) {
    pauseInTyping()
      .pipe(takeUntil(fromEvent(this.#stay.signal, "abort")))
      .subscribe(() => dialog.next());
  }

  constructor() {
    // Files don't outlive their page.
    this.#session.entered.subscribe(() => {
      const text = "Your video files are no longer open. Choose them again under More, Video Share Settings.";
      if (this.#hasLostFiles) this.#session.activity.toast(text, ToastKind.Info, 8000);
      if (this.#hasLostFiles || this.#isUntold) this.#change(this.playlistVideos);
      this.#hasLostFiles = false;
    });
  }

  applySnapshot({ playlistVideos = [] }: RoomSnapshot) {
    const playable = this.#playable(playlistVideos);
    const before = this.#idsInRoom;
    this.#idsInRoom = idsOf(playlistVideos);
    if (this.#isUntold) {
      // Hosts may have added and removed songs meanwhile.
      const mine = this.playlistVideos.filter(({ id }) => !before.has(id) || this.#idsInRoom.has(id));
      const added = playable.filter(({ id, src }) => !before.has(id) && !mine.some((song) => song.src === src));
      this.playlistVideos = withAll(mine, added).slice(0, mostSongs);
      return;
    }
    this.#hasLostFiles = playable.length < playlistVideos.length;
    this.playlistVideos = playable;
  }
  #idsInRoom: ReadonlySet<number> = new Set();
  #hasLostFiles = false;
  /** Whether the room has yet to hear of my last change. */
  #isUntold = false;
  /** Counts the events I have left, as a copy made for one isn't for the next. */
  #visit = 0;

  forget() {
    for (const song of this.playlistVideos) release(song);
    this.playlistVideos = [];
    this.#isUntold = false;
    this.#visit++;
  }

  /** Adds a song, which may still be being copied and then joins the list once it is there. */
  async addToPlaylist(copied: NewSong | Promise<NewSong>) {
    const visit = this.#visit;
    const song = await copied;
    if (visit === this.#visit) this.#change([...this.playlistVideos, { ...song, id: nextIdIn(this.playlistVideos) }]);
  }

  deleteItemFromList(id: number) {
    const song = this.playlistVideos.find((one) => one.id === id);
    if (!song) return;
    if (this.isPlaying(song)) void this.stopPlaylistVideo();
    release(song);
    this.#change(this.playlistVideos.filter((one) => one !== song));
  }

  /** Why I can't play a song to everyone now, or null if I can. */
  get playlistObstacle() {
    const { Event_mode, ME_me: me } = this.#session;
    const isWebinar = Event_mode === EventKind.Webinar;
    if (!isWebinar && Event_mode !== EventKind.Conference) return "Videos play on the stage of a conference.";
    if (!isWebinar && !this.#groups.GS_isMeInPanelGroup) return "On the stage you can play one to everyone.";
    if (isWebinar && !me?.isHost && !me?.isWebinarPresenter) return "The host and presenters play videos.";
    return this.#presentation.hasPresentation ? "Something else is being presented now." : null;
  }

  isPlaying(song: Song) {
    return song.src === this.#presentation.presentedFile;
  }

  sharePlaylistVideo(song: Song) {
    this.#presentation.SharePresentationVideo(song.src);
  }

  stopPlaylistVideo() {
    return this.#presentation.disablePresentationShareVideo();
  }

  // Requests by which hosts see and change other people's lists.
  async getKaraokeVideoLinkForPeer(peerId: string) {
    return (await this.#socket.requestUntilAnswered("getKaraokeVideoLinkForPeer", { peerId }))?.data ?? [];
  }
  saveTempListForPeer = (karaokeVideoURL: Song & { type: "YT" }, peerId: string) =>
    this.#socket.request("saveTempListForPeer", { karaokeVideoURL, peerId });
  deleteTempListForPeer = (id: number, peerId: string) => this.#socket.request("deleteTempListForPeer", { id, peerId });
  openVideoLinkForPeer = (peerId: string) =>
    this.#socket.request("openVideoLinkForPeer", { peerId, videolinkStatus: true });
  openVideoShareForPeer = (peerId: string) =>
    this.#socket.request("openVideoShareForPeer", { peerId, videoShareStatus: true });

  #change(songs: Song[]) {
    this.playlistVideos = songs;
    this.#isUntold = true;
    void insist(() => this.#tell(), this.#stay.signal);
  }

  async #tell() {
    const songs = this.playlistVideos;
    await this.#socket.request("updateKaraokeLink", { updateKaraokeLink: songs });
    this.#idsInRoom = idsOf(songs);
    if (songs === this.playlistVideos) this.#isUntold = false;
  }

  /** The room's list without the files that aren't in this page. */
  #playable(songs: readonly Song[]): Song[] {
    return songs.flatMap((song) =>
      song.type === "YT"
        ? { ...song, src: this.#session.appState.RestUrl + song.src }
        : (this.playlistVideos.find(({ id, type }) => id === song.id && type === "LOCAL") ?? []),
    );
  }
}

const idsOf = (songs: readonly Song[]) => new Set(songs.map(({ id }) => id));

const withAll = (songs: Song[], more: readonly Song[]) =>
  more.reduce((list, song) => [...list, { ...song, id: idsOf(list).has(song.id) ? nextIdIn(list) : song.id }], songs);

function release({ type, src }: Song) {
  if (type === "LOCAL") URL.revokeObjectURL(src);
}
