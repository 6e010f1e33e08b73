import { inject, Service } from "@angular/core";
import { songCalls } from "../../../protocol/rest/song-calls.ts";
import { copiesPath } from "../../../protocol/room/songs.ts";
import { Remote } from "../../core/rest/remote.ts";
import { Session } from "../../room/client/session.ts";

/** A film takes a while. */
const patience = 10 * 60_000;

/** The platform's copies of videos. */
@Service()
export class SongRemote extends Remote {
  readonly #session = inject(Session);

  /** Resolves with the address of the copy, once it is there. */
  async downloadYTVideo(url: string) {
    const wanted = { url, ...this.#session.placeInRoom };
    const { videoId } = await this.call(songCalls.downloadYTVideo, wanted, patience);
    return `${this.appState.RestUrl}${copiesPath}${videoId}`;
  }
}
