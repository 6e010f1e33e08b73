/*
 * Shows one search hit in a dialog, as the card that fits its kind. A public event gets its own
 * card; other hits go to the general event card, with a face that supplies the kind's behaviour,
 * and past events get their captions below. The dialog closes itself when the event has been
 * entered, when a navigation is cancelled and when EventRemote reports a closed dialog.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatIconButton } from "@angular/material/button";
import {
  MAT_DIALOG_DATA,
  MatDialogClose,
  MatDialogContent,
  MatDialogRef,
  MatDialogTitle,
} from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { NavigationCancel, Router } from "@angular/router";
import type { EventSearchHit } from "../../../protocol/rest/event-list-calls.ts";
import { isWayBack } from "../../core/navigation/way-back.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { EventCaptions } from "../../recording/cloud/event-captions.ts";
import { type CardFace, CardFaces } from "../cards/card-faces.ts";
import { EventCard } from "../cards/event-card.ts";
import { PublicWatchPartyCardComponent } from "../public/public-watch-party-card.ts";

/** An event that was found by the search, with everything that can be done with it. */
@Component({
  selector: "event-details-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    EventCaptions,
    EventCard,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatIcon,
    MatIconButton,
    PublicWatchPartyCardComponent,
  ],
  template: `
    <h2 mat-dialog-title>{{ hit.typeOfEvent }}</h2>
    <mat-dialog-content>
      @if (hit.typeOfEvent === "Public Event") {
        <public-watch-party-card [data]="hit" />
      } @else {
        <event-card [event]="event" [face]="face" [index]="0" />
      }
      @if (hit.typeOfEvent === "Past Event") {
        <event-captions [event]="hit.event" />
      }
    </mat-dialog-content>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class EventDetailsDialog {
  readonly #dialog = inject(MatDialogRef);
  /**
   * The fields below read this while they are initialised, so it has to stay above event and face.
   */
  readonly hit = inject<EventSearchHit>(MAT_DIALOG_DATA);
  /**
   * A copy, so the status is added for the card without changing the hit that the search handed
   * over.
   */
  readonly event = { ...this.hit.event, recordingStatus: this.hit.status };
  readonly face = this.#faceOf(inject(CardFaces));

  constructor() {
    // In the desktop app, links open another window and cancel the navigation here. Then the dialog closes, too.
    const router = inject(Router);
    // A cancelled navigation for which isWayBack holds leaves the dialog open. Without arguments,
    // takeUntilDestroyed needs an injection context, so both subscriptions are made in the
    // constructor.
    router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationCancel && !isWayBack(router)) this.#dialog.close();
    });
    // It would go on showing an event that was changed or deleted.
    inject(EventRemote)
      .dialogClose.pipe(takeUntilDestroyed())
      .subscribe(() => {
        this.#dialog.close();
      });
  }

  /**
   * Picks the face for the kind of hit and adapts it to a dialog. Called from a field initialiser,
   * so it may rely on hit but not on anything set in the constructor.
   */
  #faceOf(faces: CardFaces): CardFace {
    const { event, typeOfEvent } = this.hit;
    // Whatever is neither an invitation nor past counts as "own". That includes public events, for
    // which the template doesn't use the face.
    const kind = typeOfEvent === "Invitation" ? "invited" : typeOfEvent === "Past Event" ? "past" : "own";
    const face = faces[kind](event);
    // The dialog closes after entering has succeeded. If it rejects, the dialog stays open and the
    // error goes on to the caller.
    const enter = async () => {
      await face.enter();
      this.#dialog.close();
    };
    // The two overrides must follow the spread, or the face's own values would win. The pattern
    // includes the year, as in "May 14, 2026".
    return { ...face, enter, datePattern: "MMM d, y" };
  }
}
