/*
 * Shows a toggle for each entry in a list of switches and asks before it turns one. The toggles
 * are bound to the webinar service's fields, while a change goes to the room through RoomClient. A
 * click therefore passes from the toggle to the dialog and the room, and comes back as a changed
 * field.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { MatSlideToggle, type MatSlideToggleChange } from "@angular/material/slide-toggle";
import { type NamedConfirmData, NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { RoomClient } from "../../room/room-client.ts";
import { WebinarService } from "../webinar-service.ts";

/**
 * The state is a function so that each drawing reads the present value. The question depends on
 * the direction, as turning on and off have different dialogs.
 */
interface Switch {
  name: string;
  isOn: () => boolean;
  question: (on: boolean) => NamedConfirmData["name"];
  turn: (on: boolean) => Promise<void>;
}

/** What the audience may do in the whole webinar. A switch moves once the room has done it. */
@Component({
  selector: "controls-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatSlideToggle],
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-4);
      width: 260px;
    }
    .control {
      display: flex;
    }
    h2 {
      font: var(--mat-sys-title-medium);
    }
  `,
  template: `
    <h2>Controls</h2>
    @for (control of controls; track control.name) {
      <div class="control">
        <span class="grow">{{ control.name }}</span>
        <mat-slide-toggle [aria-label]="control.name" [checked]="control.isOn()" (change)="ask(control, $event)" />
      </div>
    }
  `,
})
export class ControlsMenu {
  readonly #room = inject(RoomClient);
  readonly #webinar = inject(WebinarService);
  readonly #dialog = inject(MatDialog);

  readonly controls: Switch[] = [
    {
      name: "Questions and answers",
      isOn: () => this.#webinar.enableQuestionandAnswer,
      question: (on) => (on ? "enableQuestionandAnswer" : "disableQuestionandAnswer"),
      turn: (on) => this.#room.enableQuestionandAnswerToggle(on),
    },
    {
      name: "Public chat",
      isOn: () => this.#webinar.enablePublicChat,
      question: (on) => (on ? "enablePublicChat" : "disablePublicChat"),
      turn: (on) => this.#room.enablePublicChatToggle(on),
    },
  ];

  async ask({ isOn, question, turn }: Switch, { source, checked }: MatSlideToggleChange) {
    // The toggle has already moved by itself, and its binding wouldn't move it back, since the
    // bound value is the same as before. The wanted value is kept in checked: from off, a click
    // gives true, the toggle returns to off, and only a yes leads to turn(true).
    source.checked = isOn();
    const isMeant = await saysYes(this.#dialog, NamedConfirmDialogComponent, { name: question(checked) });
    if (isMeant) await turn(checked);
  }
}
