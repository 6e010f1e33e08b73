import { inject, Service } from "@angular/core";
import { PollService } from "../../polls/poll-service.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../room-client.ts";
import { FullScreen } from "../tiles/full-screen.ts";

/** Shows a toast when something begins behind a picture that fills the screen. A press on it leads there. */
@Service()
export class BehindFullScreen {
  readonly #room = inject(RoomClient);
  readonly #polls = inject(PollService);
  readonly #fullScreen = inject(FullScreen);
  readonly #toast = inject(ToastService);
  #hasBoard = false;
  #pollId: unknown;

  /** Looks for changes. Call it at each redraw. After a lost connection nothing counts as new. */
  follow() {
    const { status, whiteBoardOpen, _transparentWb } = this.#room;
    if (status !== "connected") return;
    const hasBoard = whiteBoardOpen && !_transparentWb;
    if (hasBoard && !this.#hasBoard) this.#tell("The whiteboard is open. <b>Show it</b>");
    this.#hasBoard = hasBoard;
    const pollId = this.#polls.hasActivePoll ? this.#polls.activePolls[0]?.pollId : undefined;
    if (pollId !== undefined && pollId !== this.#pollId)
      this.#tell("A poll has started. <b>Vote</b>", () => (this.#polls.pollValueselected = true));
    this.#pollId = pollId;
  }

  #tell(text: string, open = () => {}) {
    if (!document.fullscreenElement && !this.#fullScreen.isOn) return;
    this.#toast.toast(text, ToastKind.Info, 15_000, () => {
      open();
      void this.#fullScreen.leave();
    });
  }
}
