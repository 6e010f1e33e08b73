/*
 * Turns the link of an event into an embedded player page, or into a notice if embedAddress finds
 * no video in it. The notice tells the host where to edit the event and tells others that the host
 * can change the link.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { DomSanitizer, type SafeResourceUrl } from "@angular/platform-browser";
import { embedAddress } from "../../../protocol/video-link.ts";
import { RoomSession } from "../../room/client/session.ts";
import { FilmNotice } from "./film-notice.ts";

/** A video page of YouTube, which everybody plays on their own. */
@Component({
  selector: "embedded-video",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FilmNotice],
  template: `
    @if (address) {
      <iframe
        title="Video"
        allow="autoplay; encrypted-media; fullscreen; picture-in-picture"
        sandbox="allow-forms allow-orientation-lock allow-popups allow-popups-to-escape-sandbox allow-presentation allow-same-origin allow-scripts allow-storage-access-by-user-activation"
        referrerpolicy="strict-origin-when-cross-origin"
        [src]="address"
      ></iframe>
    } @else {
      <film-notice
        icon="error"
        [text]="
          'This link doesn’t lead to a YouTube video. ' +
          (session.ME_me?.isHost
            ? 'Open Calendar, above, and edit this event.'
            : 'The host can change the link of the event.')
        "
      />
    }
  `,
  styles: `
    :host {
      display: grid;
    }
    iframe {
      width: 100%;
      height: 100%;
      border: 0;
      border-radius: var(--mat-sys-corner-medium);
    }
  `,
})
export class EmbeddedVideo {
  readonly session = inject(RoomSession);
  readonly #sanitizer = inject(DomSanitizer);
  /**
   * Null shows the notice instead of the frame.
   */
  address: SafeResourceUrl | null = null;

  @Input({ required: true }) set link(link: string) {
    const address = embedAddress(link);
    // Angular refuses a plain string as a frame's source and doesn't check the address after this
    // call, so pass nothing but the result of embedAddress. Each call returns a new object, so
    // doing this in a getter would set the source again and reload the video.
    this.address = address && this.#sanitizer.bypassSecurityTrustResourceUrl(address);
  }
}
