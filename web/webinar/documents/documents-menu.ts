/*
 * Shows the webinar's documents and, to those who may share, the buttons and the drop area for
 * adding more. A row with an own file that isn't public offers to share it, and other rows offer
 * the download; an own public file can also be withdrawn. The list is read from WebinarService,
 * while the work is handed to DocumentActions, whose busy field disables the row buttons until the
 * action ends.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { documentRules } from "../../../protocol/rest/webinar-documents.ts";
import { FileName } from "../../core/look/file-name.ts";
import { WebinarService } from "../webinar-service.ts";
import { DocumentActions } from "./document-actions.ts";
import { texts } from "./document-rules.ts";

/** A webinar's documents: to download, and for its host and presenters to share. */
@Component({
  selector: "documents-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FileName, MatButton, MatIcon, MatIconButton, MatTooltip],
  styleUrl: "./documents-menu.css",
  template: `
    <h2>Documents</h2>
    <ul [attr.aria-busy]="!!actions.busy">
      @for (document of documents; track document.id) {
        <li>
          <mat-icon>description</mat-icon>
          <span class="grow">
            <b><file-name [name]="document.name" /></b>
            @if (shares) {
              <small class="muted">{{ document.ispublic ? "Everyone can download it" : "Only you see it" }}</small>
            }
          </span>
          @if (shares && document.file && !document.ispublic) {
            <button
              matButton="tonal"
              class="vimo-small"
              [disabled]="actions.busy !== null"
              [attr.aria-busy]="actions.busy === document"
              (click)="actions.makePublicDoc(document)"
            >
              Make Public
            </button>
          } @else {
            <button
              matIconButton
              class="vimo-small"
              matTooltip="Download"
              [attr.aria-label]="'Download ' + document.name"
              [disabled]="actions.busy !== null"
              (click)="actions.downloadDoc(document)"
            >
              <mat-icon>download</mat-icon>
            </button>
          }
          @if (shares && document.file && document.ispublic) {
            <button
              matIconButton
              class="vimo-small"
              matTooltip="Remove Public"
              [attr.aria-label]="'Remove Public: ' + document.name"
              [disabled]="actions.busy !== null"
              (click)="actions.withdraw(document)"
            >
              <mat-icon>visibility</mat-icon>
            </button>
          }
          @if (shares) {
            <button
              matIconButton
              class="vimo-small"
              matTooltip="Remove"
              [attr.aria-label]="'Remove ' + document.name"
              [disabled]="actions.busy !== null"
              (click)="actions.removeDoc(document)"
            >
              <mat-icon>delete</mat-icon>
            </button>
          }
        </li>
      }
    </ul>
    @if (shares && documents.length >= most) {
      <p class="wrong">{{ texts.full }}</p>
    } @else if (shares) {
      <div
        class="drop"
        [class.over]="isDragging"
        (dragover)="isDragging = true; $event.preventDefault()"
        (dragleave)="isDragging = false"
        (drop)="onDrop($event)"
      >
        <mat-icon>upload_file</mat-icon>
        <b>Upload files from your computer</b>
        <small class="muted">(Up to 5 files - Maximum size 20MB)</small>
        <button matButton="tonal" class="vimo-small" (click)="chooser.click()">Choose files</button>
        <input #chooser type="file" multiple hidden aria-label="Documents" (change)="choose(chooser)" />
        @if (actions.mutiDocsTypeError) {
          <p class="wrong" role="alert">{{ actions.mutiDocsTypeError }}</p>
        }
        @if (actions.mutiDocsMaxCountError) {
          <b class="wrong" role="alert">{{ actions.mutiDocsMaxCountError }}</b>
        }
      </div>
    }
  `,
})
export class DocumentsMenu {
  /**
   * The template calls this directly, and shows its two error texts below the chooser.
   */
  readonly actions = inject(DocumentActions);
  readonly #webinar = inject(WebinarService);
  /**
   * Once the list is this long, the drop area gives way to the text about the limit. The hint with
   * the number and size of files is fixed text in the template and doesn't follow documentRules.
   */
  readonly most = documentRules.most;
  /**
   * Templates reach only members of the class, so the imported texts are put on it.
   */
  readonly texts = texts;
  /**
   * Set again by each dragover and cleared by dragleave or drop; it only switches the highlight of
   * the drop area.
   */
  isDragging = false;

  /**
   * A getter, because each change puts a new array in the service and a stored copy would go
   * stale. Rows are tracked by id, so a row is built anew when its temporary id becomes the
   * platform's.
   */
  get documents() {
    return this.#webinar._webinarDocData;
  }

  get shares() {
    return this.#webinar.answersAudience;
  }

  onDrop(event: DragEvent) {
    // Keeps the browser from opening the dropped file in place of the page. The dragover handler
    // has to prevent its default as well, or no drop event would come.
    event.preventDefault();
    this.isDragging = false;
    // Dragged text or links bring no files, and then the earlier error texts stay as they are.
    if (event.dataTransfer?.files.length) this.actions.selectDocFile(event.dataTransfer.files);
  }

  /** Adds the chosen files, and lets the same ones be chosen again. */
  choose(chooser: HTMLInputElement) {
    // Has to come before the reset, which empties the input's files. selectDocFile copies them
    // into an array before it returns.
    this.actions.selectDocFile(chooser.files);
    // Without this, choosing the same file again wouldn't change the input, and no change event
    // would fire.
    chooser.value = "";
  }
}
