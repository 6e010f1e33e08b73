import { HttpClient } from "@angular/common/http";
import { inject, Service } from "@angular/core";
import { firstValueFrom } from "rxjs";
import * as v from "valibot";
import { boardPicturePath, boardUploadPath } from "../../protocol/rest/board-pictures.ts";
import { AppState } from "../core/app-state.ts";
import { RoomSession } from "../room/client/session.ts";

const uploaded = v.object({ success: v.literal(true), name: v.string() });

/** The pictures of a room's board, as files of the platform. */
@Service()
export class PictureRemote {
  readonly #http = inject(HttpClient);
  readonly #appState = inject(AppState);
  readonly #session = inject(RoomSession);

  /** Resolves with the name under which the board knows the picture. */
  async uploadWhiteboardImg(picture: Blob) {
    const form = new FormData();
    for (const [field, value] of Object.entries({ ...this.#session.placeInRoom })) form.set(field, value);
    form.set("file", picture); // last, as the platform needs the other fields to read it
    const reply = await firstValueFrom(this.#http.post(this.#appState.RestUrl + boardUploadPath, form));
    return v.parse(uploaded, reply).name;
  }

  async pictureOf(src: string) {
    const address = `${this.#appState.RestUrl}${boardPicturePath}/${src}`;
    return firstValueFrom(this.#http.get(address, { responseType: "blob" }));
  }
}
