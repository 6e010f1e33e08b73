import { inject, Service } from "@angular/core";
import { songCalls } from "../../../protocol/rest/song-calls.ts";
import { copiesPath } from "../../../protocol/room/songs.ts";
import { Remote } from "../../core/rest/remote.ts";
import { RoomSession } from "../../room/client/session.ts";
import type { NewSong } from "./share-video-service.ts";

/** Milliseconds to wait for the copy of a film. */
const patience = 10 * 60_000;

type Linked = NewSong & { type: "YT" };

/** Requests for the platform's copies of videos. */
@Service()
export class SongRemote extends Remote {
  readonly #session = inject(RoomSession);
  /** The copies in progress, each with the owner of its list, or null for mine. */
  readonly underway = new Set<{ name: string; file: string; owner: string | null }>();

  /** Resolves with the song once its copy is there, even if the list has been closed. */
  async copy(name: string, file: string, owner: string | null): Promise<Linked> {
    const song = { name, file, owner };
    this.underway.add(song);
    try {
      return { type: "YT", name, file, src: await this.downloadYTVideo(file) };
    } finally {
      this.underway.delete(song);
    }
  }

  /** Resolves with the address of the copy once it is there. */
  async downloadYTVideo(url: string) {
    const wanted = { url, ...this.#session.placeInRoom };
    const { videoId } = await this.call(songCalls.downloadYTVideo, wanted, patience);
    return `${this.appState.RestUrl}${copiesPath}${videoId}`;
  }
}
