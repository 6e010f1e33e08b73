import { inject, Service } from "@angular/core";
import { PollService } from "../../polls/poll-service.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { SidePanel } from "../client/side-panel.ts";
import { RoomClient } from "../room-client.ts";
import { FullScreen } from "../tiles/full-screen.ts";

interface Beginning {
  /** Brings it to the front. */
  open?: () => void;
  /** Whether it closes a panel that would cover it. */
  closesPanel?: boolean;
}

/**
 * Shows a toast when something begins behind a picture that fills the screen, or behind a panel that fills a phone's
 * window while one writes in it. A press on it leads there.
 */
@Service()
export class BehindFullScreen {
  readonly #room = inject(RoomClient);
  readonly #polls = inject(PollService);
  readonly #fullScreen = inject(FullScreen);
  readonly #panel = inject(SidePanel);
  readonly #toast = inject(ToastService);
  readonly #seen = new Map<string, unknown>();

  /** Looks for changes. Call it at each redraw. After a lost connection nothing counts as new. */
  follow() {
    const { status, whiteBoardOpen, _transparentWb, isTriviaRunning, hasFilm, hasProgramme } = this.#room;
    if (status !== "connected") return;
    this.#look("The whiteboard is open. <b>Show it</b>", whiteBoardOpen && !_transparentWb);
    this.#look("Trivia has started. <b>Play</b>", isTriviaRunning, { closesPanel: true });
    this.#look("The break is over. <b>Watch</b>", hasFilm || hasProgramme);
    const pollId = this.#polls.hasActivePoll && this.#polls.activePolls[0]?.pollId;
    this.#look("A poll has started. <b>Vote</b>", pollId, { open: () => (this.#polls.pollValueselected = true) });
  }

  /** Tells of something that is there now, if it wasn't before, or was another one. */
  #look(text: string, now: unknown, beginning: Beginning = {}) {
    if (now && now !== this.#seen.get(text)) this.#tell(text, beginning);
    this.#seen.set(text, now);
  }

  #tell(text: string, { open, closesPanel = false }: Beginning) {
    const isBehindPanel = !closesPanel && document.querySelector(".covers :focus-visible") !== null;
    if (!document.fullscreenElement && !this.#fullScreen.isOn && !isBehindPanel) return;
    this.#toast.toast(text, ToastKind.Info, 15_000, () => {
      open?.();
      if (this.#panel.covers) this.#panel.makeWay();
      void this.#fullScreen.leave();
    });
  }
}
