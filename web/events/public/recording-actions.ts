/*
 * Plays, shares and shows or hides the recordings of watch parties, for the public cards and the
 * lines of a host's own events. A recording without highlights opens on a page of its own, while
 * one with highlights first has the server make a room, which is then entered. Changing who may
 * watch ends in a toast that can copy the link. Failed requests are told in a toast, not thrown on
 * to the caller.
 */
import { inject, Service } from "@angular/core";
import { Router } from "@angular/router";
import type { EventRecord, RecordingVisibility } from "../../../protocol/event-record.ts";
import { highlightLinkOf, recordingLinkOf } from "../../../protocol/recordings.ts";
import { CopyService } from "../../core/copy-service.ts";
import { getAppBaseUrl } from "../../core/navigation/landing.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { reasonOf, unreachable } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { EventActions } from "../cards/event-actions.ts";

/**
 * Its keys are the values that `status` can have besides null, as it is looked up by them.
 */
const shownTo = {
  public: "Everyone can watch this recording now",
  private: "Everyone you invited can watch this recording now",
};

/** What can be done with the recording of a watch party. */
@Service()
export class RecordingActions {
  readonly #actions = inject(EventActions);
  readonly #copying = inject(CopyService);
  readonly #eventRemote = inject(EventRemote);
  readonly #router = inject(Router);
  readonly #toast = inject(ToastService);

  /** Plays a recording: alone or, if it has highlights to choose from, as the host of a new party. */
  play(event: EventRecord) {
    return highlightLinkOf(event) ? this.playWatchPartyHighLight(event) : this.playWatchParty(event);
  }

  async playWatchParty({ eventId, eventName, vodLink }: EventRecord) {
    // The event travels in the state of the navigation, not in the address. The address alone
    // doesn't tell which recording is meant.
    await this.#router.navigate(["/playWatchPartyVideo"], { state: { eventId, eventName, vodLink } });
  }

  async playWatchPartyHighLight({ eventId = 0, linkType }: EventRecord) {
    try {
      // The room has to exist before it can be entered, so the inner call is awaited first. A
      // failure of either step ends in the toast below.
      await this.#actions.proceedToRoom(await this.#eventRemote.playHighlightWatchParty(eventId, linkType));
    } catch (error) {
      this.#toast.toast(reasonOf(error, unreachable), ToastKind.Danger, 5000);
    }
  }

  shareHighlightLink(highlightLink: string) {
    // `encodeURI` leaves slashes alone, so "a b/c" becomes "a%20b/c" and keeps its two segments.
    // `encodeURIComponent` would turn the slash into "%2F" and make one of them.
    const link = `${getAppBaseUrl()}/highlights/${encodeURI(highlightLink)}`;
    return this.#copying.copy(link, "Link Copied To Clipboard.");
  }

  /** `status`: null when only the host may watch it. */
  async watchPartyPrivacy(event: EventRecord, status: RecordingVisibility | null) {
    const { eventId = 0, linkType } = event;
    try {
      // The flag goes along with the status: true for "public" as well as "private", false only
      // for null.
      await this.#eventRemote.pastEventPrivacyUpate({ eventId, linkType, iswatchpartypublic: status !== null, status });
      if (status) {
        // Nothing is copied until the toast is pressed. The link is also made only then.
        const copy = () => void this.shareHighlightLink(recordingLinkOf(event));
        this.#toast.toast(`${shownTo[status]}. Press to copy its link.`, ToastKind.Success, 8000, copy);
      } else this.#toast.toast("Only you can watch this recording now", ToastKind.Success, 3000);
      // Asks for the past events after the change succeeded, as their `recordingStatus` decides
      // which actions a host is offered.
      this.#eventRemote.getPast();
    } catch (error) {
      this.#toast.toast(reasonOf(error, unreachable), ToastKind.Danger, 5000);
    }
  }
}
