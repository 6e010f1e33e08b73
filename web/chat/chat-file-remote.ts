import { HttpClient } from "@angular/common/http";
import { inject, Service } from "@angular/core";
import { firstValueFrom, fromEvent, takeUntil } from "rxjs";
import * as v from "valibot";
import { chatFilePath, chatUploadPath } from "../../protocol/rest/chat-files.ts";
import { AppState } from "../core/app-state.ts";
import { RoomError } from "../core/rest/remote.ts";
import { RoomSession } from "../room/client/session.ts";
import { Stay } from "../room/client/stay.ts";
import { type ChatMessage, type Conversation, isPicture } from "./chat-message.ts";
import { ChatService } from "./chat-service.ts";

const uploaded = v.object({ success: v.literal(true), name: v.string() });

/** The files that people send each other. */
@Service()
export class ChatFileRemote {
  readonly #http = inject(HttpClient);
  readonly #appState = inject(AppState);
  readonly #session = inject(RoomSession);
  readonly #stay = inject(Stay);
  readonly #chat = inject(ChatService);

  /**
   * Uploads a file, and resolves with its name on the platform. Ends with the connection, as a broken line would hold
   * back later messages for minutes.
   */
  async everyOneImgUpload(file: File, { channel, peerId }: Conversation) {
    const form = new FormData();
    form.set("fileFullName", file.name);
    for (const [field, value] of Object.entries({ ...this.#session.placeInRoom })) form.set(field, value);
    form.set("destPeerId", peerId ?? "");
    form.set("fileType", file.type);
    form.set("chatType", channel);
    form.set("file", file); // last, as the platform needs the other fields to read it
    const sending = this.#http.post(this.#appState.RestUrl + chatUploadPath(channel), form);
    const lost = fromEvent(this.#stay.signal, "abort");
    const reply = await firstValueFrom(sending.pipe(takeUntil(lost)), { defaultValue: null });
    if (!reply) throw new RoomError("The connection was lost. Send the file again", "LOST");
    return v.parse(uploaded, reply).name;
  }

  /** Loads a picture, once however often somebody scrolls past it. */
  getImageForEveryOne(message: ChatMessage) {
    if (!isPicture(message)) return this.#load(message);
    const { pictures } = this.#chat;
    const known = pictures.get(message.text);
    if (known) return known;
    const picture = this.#load(message);
    pictures.set(message.text, picture);
    picture.catch(() => pictures.delete(message.text)); // so that the next try loads it again
    return picture;
  }

  #load({ text }: ChatMessage) {
    const address = this.#appState.RestUrl + chatFilePath;
    return firstValueFrom(this.#http.post(address, { imgName: text }, { responseType: "blob" }));
  }
}
