import {
  type AfterViewChecked,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  HostListener,
  inject,
  viewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggleModule } from "@angular/material/button-toggle";
import { MAT_DIALOG_DATA, MatDialog, type MatDialogConfig, MatDialogRef } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { askBeforeReload } from "../../../core/losses.ts";
import { DeleteConfirmationDialog } from "../../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../../core/dialogs/says-yes.ts";
import { arrows, isInField, letterOf, stepOf } from "../../../core/keys.ts";
import { UndoButtons } from "../../../core/look/undo-buttons.ts";
import { Composition } from "../../golive/composition.ts";
import { AddPanel } from "./add-panel.ts";
import { DesignStage } from "./design-stage.ts";
import { LayersPanel } from "./layers-panel.ts";
import { LayerProperties } from "./properties/layer-properties.ts";
import { StreamStudio } from "./stream-studio.ts";

/** When it is opened: before going live, with or without a question after it, or while the stream runs. */
export type StudioMode = "go-live" | "go-live-at-once" | "edit";

interface ModeTexts {
  badge: string;
  subtitle: string;
  done: string;
  icon: string;
  hint: string;
  /** Says when changes get on air. */
  applies: string;
}
const texts: Record<StudioMode, ModeTexts> = {
  "go-live": {
    badge: "SET UP",
    subtitle: "Arrange what your audience sees, then choose where it goes.",
    done: "Next",
    icon: "arrow_forward",
    hint: "Next: save design and choose your stream destination",
    applies: "when you go live",
  },
  "go-live-at-once": {
    badge: "SET UP",
    subtitle: "Arrange what your audience sees, then go live.",
    done: "Go live",
    icon: "sensors",
    hint: "Next: save design and go live",
    applies: "when you go live",
  },
  edit: {
    badge: "ON AIR",
    subtitle: "Your audience sees the changes when you are done.",
    done: "Done",
    icon: "check",
    hint: "Done applies all changes to your stream",
    applies: "with Done",
  },
};

/** How far an arrow key moves an element, as a part of the frame. */
const nudge = 0.002;
const farNudge = 0.01;

const noStage = "Your stage can't be shown here right now. You can still design.";
/** Milliseconds that the cameras of a new stage may take to be there. */
const warmUp = 1000;
/** Milliseconds that a picture of the stage may take on a busy computer. The next one begins after `lookPause`. */
const longPatience = 20_000;
const lookPause = 500;

/** The dialog in which a host designs what lies over the stream. Closes with true for Done. */
@Component({
  selector: "app-stream-studio-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AddPanel,
    DesignStage,
    LayerProperties,
    LayersPanel,
    MatButton,
    MatButtonToggleModule,
    MatIcon,
    MatIconButton,
    MatTooltip,
    UndoButtons,
  ],
  providers: [StreamStudio],
  templateUrl: "./stream-studio-dialog.html",
  styleUrl: "./stream-studio-dialog.css",
})
export class StreamStudioDialogComponent implements AfterViewChecked {
  static configFor = (mode: StudioMode): MatDialogConfig<StudioMode> & { id: string } => ({
    id: "stream-studio",
    data: mode,
    width: "calc(100vw - 24px)",
    maxWidth: "1560px",
    height: "calc(100dvh - 24px)",
    maxHeight: "none",
    autoFocus: "design-stage [tabindex]",
    disableClose: true, // a press beside it would lose the draft
    ariaLabel: "Stream Studio",
  });

  readonly #dialog = inject<MatDialogRef<unknown, boolean>>(MatDialogRef);
  readonly #dialogs = inject(MatDialog);
  readonly #composition = inject(Composition);
  readonly studio = inject(StreamStudio);
  readonly texts = texts[inject<StudioMode>(MAT_DIALOG_DATA)];
  readonly stage = viewChild.required(DesignStage);
  readonly #closed = new AbortController();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.#closed.abort());
    askBeforeReload(() => this.studio.hasChanges);
    void this.#open();
  }

  /** Focuses the stage when the focused element is gone or disabled, so that it gets the next keys. */
  ngAfterViewChecked() {
    if (this.#dialogs.openDialogs.at(-1) !== this.#dialog) return; // another dialog is in front
    const { activeElement } = document;
    if (activeElement === document.body || activeElement?.matches(":disabled")) this.stage().focus();
  }

  finish() {
    const { studio } = this;
    if (!studio.ready) return;
    studio.endGesture(true);
    studio.store.commitDraft(studio.design);
    this.#dialog.close(true);
  }

  /** Asks before the browser's way back closes it. */
  wayBack() {
    return this.cancel();
  }

  async cancel() {
    this.studio.endGesture(false);
    const name = "discardDesign";
    if (!this.studio.hasChanges || (await saysYes(this.#dialogs, DeleteConfirmationDialog, { name })))
      this.#dialog.close(false);
  }

  @HostListener("keydown", ["$event"]) onKeydown(event: KeyboardEvent) {
    const { studio } = this;
    if (!studio.ready || !this.#handles(event)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  #handles(event: KeyboardEvent) {
    const { studio } = this;
    const { key } = event;
    const isInText = isInField(event);
    if (key === "Escape") {
      if (studio.previewMode) studio.togglePreview();
      else if (!this.stage().cancelGesture()) studio.select(null);
      return true;
    }
    if (studio.previewMode || isInText) return false;
    const step = stepOf(event, isInText);
    if (step) studio[step]();
    else if ((event.ctrlKey || event.metaKey) && letterOf(event) === "d") studio.duplicate();
    else if (isOnControl(event) || !studio.selected) return false;
    else if (key === "Delete" || key === "Backspace") studio.remove();
    else if (key in arrows) this.#nudge(event);
    else return false;
    return true;
  }

  /** Moves the selected element by arrow keys. A held key is one step for undo. */
  #nudge({ key, shiftKey, repeat }: KeyboardEvent) {
    const { selected, history } = this.studio;
    if (!selected || selected.locked) return;
    if (!repeat) history.endStep();
    const [x, y] = arrows[key] ?? [0, 0];
    const far = shiftKey ? farNudge : nudge;
    this.studio.update({ x: selected.x + x * far, y: selected.y + y * far }, "place");
  }

  async #open() {
    const { studio } = this;
    const { signal } = this.#closed;
    studio.design = await studio.store.createDraft();
    if (signal.aborted) return;
    const wasRunning = this.#composition.running;
    try {
      await this.#composition.start();
      if (!(await this.#look())) studio.error = noStage;
      else if (!wasRunning) setTimeout(() => void this.#look(), warmUp);
    } catch (error) {
      if (signal.aborted) return;
      console.warn("Stream Studio: the snapshot could not be captured", error);
      studio.error = noStage;
    }
    studio.ready = true;
  }

  /** Gets the stage's picture. Resolves with whether there was one, and otherwise goes on trying. */
  async #look(patience?: number) {
    const { signal } = this.#closed;
    const snapshot = await this.#composition.requestStudioSnapshot(signal, patience);
    if (signal.aborted) return false;
    if (!snapshot) setTimeout(() => void this.#look(longPatience), lookPause);
    else {
      this.stage().snapshot = snapshot;
      if (this.studio.error === noStage) this.studio.error = "";
    }
    return snapshot !== null;
  }
}

/** Whether a key belongs to the focused control. Not on the row of a layer. */
const isOnControl = ({ target }: Event) =>
  target instanceof Element &&
  !!target.closest("button, a, summary, [role=slider]") &&
  !target.closest(".ss-layer-select");
