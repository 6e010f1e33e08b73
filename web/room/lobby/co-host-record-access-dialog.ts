import { ChangeDetectionStrategy, Component, inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { type Answer, Question } from "../../core/dialogs/question.ts";
import { answerTo } from "../../core/dialogs/says-yes.ts";
import { RoomClient } from "../room-client.ts";

/** A co-host who is recording loses the role: and the recording with it? */
@Component({
  selector: "co-host-record-access-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question
    heading="This co-host is recording"
    question="They can stay in charge of the recording without being a co-host."
    [answers]="answers"
  />`,
})
export class CoHostRecordAccessDialogComponent {
  readonly answers: Answer[] = [
    { text: "Cancel", result: "" },
    { text: "Remove co-host only", result: "removeCoHost" },
    { text: "Remove co-host and recording", result: "removeRecordingControls", isDanger: true },
  ];
}

@Service()
export class CoHostRecordAccessDialogService {
  readonly #dialog = inject(MatDialog);
  readonly #room = inject(RoomClient);

  async openRequestDialogBox(peerID: string) {
    const answer = await answerTo(this.#dialog, CoHostRecordAccessDialogComponent, null, { disableClose: true });
    if (answer) await this.#room.removeCoHost(peerID, answer === "removeRecordingControls");
  }
}
