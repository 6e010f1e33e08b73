/*
 * Asks what becomes of a running recording before a host loses the role, and carries out the
 * choice. The service opens the dialog, waits for the `result` of the chosen answer and passes it
 * on to the room.
 */
import { ChangeDetectionStrategy, Component, inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { type Answer, Question } from "../../core/dialogs/question.ts";
import { answerTo } from "../../core/dialogs/says-yes.ts";
import { RoomClient } from "../room-client.ts";

/** Asks whether a host who is recording may go on when they lose the role. */
@Component({
  selector: "co-host-record-access-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question
    heading="This host is recording"
    question="They can go on recording without being a host."
    [answers]="answers"
  />`,
})
export class CoHostRecordAccessDialogComponent {
  /**
   * The service compares these results as strings, so a new name for "removeRecordingControls" has
   * to be changed there as well.
   */
  readonly answers: Answer[] = [
    { text: "Cancel", result: "" },
    { text: "Remove host only", result: "removeCoHost" },
    { text: "Remove host and recording", result: "removeRecordingControls", isDanger: true },
  ];
}

@Service()
export class CoHostRecordAccessDialogService {
  readonly #dialog = inject(MatDialog);
  readonly #room = inject(RoomClient);

  async openRequestDialogBox(peerID: string) {
    // With `disableClose`, neither Escape nor a click beside the dialog dismisses it.
    const answer = await answerTo(this.#dialog, CoHostRecordAccessDialogComponent, null, { disableClose: true });
    // "removeRecordingControls" passes `true` and "removeCoHost" passes `false`, so the role goes
    // either way.
    if (answer) await this.#room.removeCoHost(peerID, answer === "removeRecordingControls");
  }
}
