/*
 * Lets a host go through the replies to an event, answer them and mail the link. `allReplies` is
 * the one shared list: the tabs filter it, the search narrows a tab, and loading or answering
 * replaces it as a whole with what the server returns. Those requests run through one queue. Mails
 * go outside that queue and are followed by a reload through it. Failures end in a toast and leave
 * the list as it was.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatTabsModule } from "@angular/material/tabs";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { RsvpReply } from "../../../protocol/rest/event-people-calls.ts";
import { CopyService } from "../../core/copy-service.ts";
import { AppEnvironment } from "../../core/environment.ts";
import { isFoundIn } from "../../../protocol/found-in.ts";
import { getAppBaseUrl } from "../../core/navigation/landing.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { reasonOf, unreachable } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { OnePress } from "../../core/look/one-press.ts";
import { SearchField } from "../../core/look/search-field.ts";
import { SerialQueue } from "../create/serial-queue.ts";

/**
 * The keys serve as the names of the tabs, and each value decides who belongs there. A reply that
 * is neither accepted nor rejected is pending.
 */
const tabs = {
  All: () => true,
  Pending: ({ isAccepted, isRejected }: RsvpReply) => !isAccepted && !isRejected,
  Accepted: ({ isAccepted }: RsvpReply) => isAccepted,
  Declined: ({ isRejected }: RsvpReply) => isRejected,
};
/**
 * Derived from the object above, so a tab added there is known here and in the list of tabs as
 * well.
 */
type Tab = keyof typeof tabs;

/** The people who ask to come to a private event. Its host answers, and sends the link to those who may. */
@Component({
  selector: "watch-party-rsvp",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDialogModule, MatIcon, MatIconButton, MatTabsModule, OnePress, SearchField],
  templateUrl: "./watch-party-rsvp.html",
  styleUrl: "./people.css",
})
export class WatchPartyRsvp {
  readonly #copying = inject(CopyService);
  readonly #eventRemote = inject(EventRemote);
  readonly #toast = inject(ToastService);
  readonly event = inject<EventRecord>(MAT_DIALOG_DATA);
  /**
   * `Object.keys` keeps the order in which they are written, so "All" comes first. It is typed as
   * plain strings, hence the cast.
   */
  readonly tabs = Object.keys(tabs) as Tab[];

  /** Null until they came. */
  allReplies: RsvpReply[] | null = null;
  searchkey = "";
  /**
   * Shared by loading, accepting, rejecting and undoing. A call that sets `allReplies` past this
   * queue could be overtaken by an older answer.
   */
  readonly #calls = new SerialQueue();

  constructor() {
    void this.loadReplies();
  }

  /**
   * Gives an empty list until the replies came. It ignores the search, which matters to the mail
   * to all accepted.
   */
  repliesIn = (tab: Tab) => (this.allReplies ?? []).filter(tabs[tab]);

  /**
   * What a tab shows: its replies whose full name is found by the search key.
   */
  shownIn(tab: Tab) {
    return this.repliesIn(tab).filter(({ firstName, lastName }) =>
      isFoundIn(`${firstName} ${lastName}`, this.searchkey),
    );
  }

  loadReplies() {
    return this.#show(() => this.#eventRemote.getWatchPartyRsvpReplies(this.event.eventNumber ?? ""));
  }

  /**
   * A reply is named to the server by its event and its email. The same holds for rejecting and
   * undoing.
   */
  acceptReply({ eventId, email }: RsvpReply) {
    return this.#show(() => this.#eventRemote.acceptWatchPartyRsvpReply(eventId, email));
  }

  rejectReply({ eventId, email }: RsvpReply) {
    return this.#show(() => this.#eventRemote.rejectWatchPartyRsvpReply(eventId, email));
  }

  undoReply({ eventId, email }: RsvpReply) {
    return this.#show(() => this.#eventRemote.cancelWatchPartyRsvpReply(eventId, email));
  }

  sendInvitationMail(reply: RsvpReply) {
    return this.#mail([reply], "Invitation Mail is Sent.");
  }

  sendEmailToAllAccepted() {
    // Takes `repliesIn` and not `shownIn`, so accepted people whom the search hides at the moment
    // get their mail, too.
    return this.#mail(this.repliesIn("Accepted"), "Invitation emails are sent.");
  }

  copyRsvpFormLink() {
    // Has to match the route "RSVP/watchparty/:formKey/:eventNumber": first the form key, then the
    // number.
    const link = `${getAppBaseUrl()}/RSVP/watchparty/${AppEnvironment.formKey}/${this.event.eventNumber ?? ""}`;
    return this.#copying.copy(link, "Link copied successfully");
  }

  /** Each answer brings the whole list. One after the other, so that an older list can't come last. */
  async #show(ask: () => Promise<RsvpReply[]>) {
    try {
      // `ask` is handed over uncalled. Calling it here would send the request at once instead of
      // in its turn.
      this.allReplies = await this.#calls.push(ask);
    } catch (error) {
      this.#tell(error);
    }
  }

  async #mail(replies: readonly RsvpReply[], done: string) {
    const [first] = replies;
    // With nobody to write to there is neither a request nor a toast.
    if (!first) return;
    try {
      const recipients = replies.map(({ email, isVimoUser }) => ({ id: email, isVimoUser }));
      // One request for all recipients, under the event of the first reply. The replies passed in
      // therefore have to belong to one event.
      await this.#eventRemote.sendEmailToRsvpReply(first.eventId, recipients);
      this.#toast.toast(done, ToastKind.Success);
      // Handles its own failure, so if only the reload fails, the success is still told and the
      // error toast follows it.
      await this.loadReplies(); // shows who has the link by now
    } catch (error) {
      this.#tell(error);
    }
  }

  #tell(error: unknown) {
    this.#eventRemote.handleException(error);
    this.#toast.toast(reasonOf(error, unreachable), ToastKind.Danger);
  }
}
