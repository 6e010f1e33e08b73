/*
 * Fetches a picture for a question or one of its options and shows it through an object URL. Each
 * change of input drops what came before, starts a new request and leaves the template to show
 * loading, the picture or a failure text. An abort controller per request keeps late replies from
 * replacing newer pictures. This component owns the URL and the enlarged dialog, and gives up both
 * together when the input changes or it is destroyed.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnChanges, type OnDestroy } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatDialog, type MatDialogRef } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import type { MediaSlot } from "../../../protocol/trivia-question.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { insist } from "../../core/insist.ts";
import { Named } from "../../core/look/named.ts";
import { QuestionBankRemote } from "../question-bank-remote.ts";
import { TriviaPanelState } from "../panel/panel-state.ts";
import { TriviaImagePopup } from "./trivia-image-popup.ts";

/** A stored picture of a question or an option. */
@Component({
  selector: "question-media",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, Named],
  template: `
    @if (address) {
      <img draggable="false" [src]="address" [alt]="isOption ? '' : 'Picture of the question'" />
      @if (!isOption && !isEdited) {
        <button matIconButton type="button" class="vimo-small" named="Show larger" (click)="openImageTofull()">
          <mat-icon>fullscreen</mat-icon>
        </button>
      }
    } @else if (isLoadingImage) {
      <p class="muted" role="status">Image is loading...</p>
    } @else {
      <p class="muted"><mat-icon>broken_image</mat-icon>This picture could not be loaded.</p>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      place-items: center;
      overflow: hidden;
      min-height: 48px;
      border-radius: var(--mat-sys-corner-small);
      background: var(--mat-sys-surface-container-low);
    }
    :host([hidden]) {
      display: none;
    }
    img {
      max-width: 100%;
      max-height: var(--picture-height, min(240px, 28dvh));
    }
    p {
      display: flex;
      gap: var(--vimo-space-2);
      padding: var(--vimo-space-2);
    }
    button {
      position: absolute;
      top: var(--vimo-space-1);
      right: var(--vimo-space-1);
      background: var(--vimo-tile-chip);
      color: #fff;
    }
  `,
})
export class QuestionPicture implements OnChanges, OnDestroy {
  readonly #remote = inject(QuestionBankRemote);
  readonly #dialog = inject(MatDialog);
  readonly #panel = inject(TriviaPanelState);
  /**
   * Kept so that the dialog can be closed when the picture it shows is dropped.
   */
  #popup: MatDialogRef<unknown> | undefined;
  @Input({ required: true }) questionId = "";
  @Input({ required: true }) imageBasedOn: MediaSlot = "questionText";
  /** Whether this is where it can be removed. */
  @Input() isEdited = false;
  address = "";
  isLoadingImage = false;
  /**
   * Starts with a controller nobody uses, so that the first drop has something to abort.
   */
  #wish = new AbortController();

  /**
   * Any slot but the question's own counts as an option. Those get an empty alternative text and
   * no button for enlarging.
   */
  get isOption() {
    return this.imageBasedOn !== "questionText";
  }

  async ngOnChanges() {
    this.#drop();
    // The signal is kept in a local variable, since by the time the picture arrives the field may
    // hold a later request's controller.
    const { signal } = (this.#wish = new AbortController());
    this.isLoadingImage = true;
    const ask = () => this.#remote.getImageByQuestionId(this.questionId, this.imageBasedOn);
    // A failure becomes null, which leaves the address empty and so brings up the text for a
    // broken picture.
    const picture = await insist(ask, signal).catch(() => null);
    // If the question changed while its picture was loading, the older call ends here. Going on
    // would clear the loading flag of the newer request and put the wrong picture in its place.
    if (signal.aborted) return;
    this.isLoadingImage = false;
    // An object URL keeps its data in memory until it is revoked, which happens in the drop step.
    if (picture) this.address = URL.createObjectURL(picture);
  }

  ngOnDestroy() {
    // Aborting here matters too: a picture arriving after the end would otherwise get a URL that
    // nothing revokes.
    this.#drop();
  }

  openImageTofull() {
    // The dialog is kept twice: here to close it with its picture, and in the panel's state for
    // use outside this component. It receives the object URL itself, not a picture of its own.
    this.#popup = this.#panel.dialogRefFullScreenMedia = openOnce(this.#dialog, TriviaImagePopup, {
      id: "trivia-full-screen-media",
      ariaLabel: "Picture of the question",
      data: this.address,
      hasBackdrop: false, // the question's time may be running
      maxWidth: "96vw",
      width: "max-content",
    });
  }

  /** Closes the large picture with its question. */
  #drop() {
    // Aborts before anything else, so that a request still under way can't set an address after
    // this one is cleared.
    this.#wish.abort();
    this.#popup?.close();
    if (this.address) URL.revokeObjectURL(this.address);
    this.address = "";
  }
}
