import { inject, Service } from "@angular/core";
import type { WebinarSwitches } from "../../protocol/room/audience.ts";
import { answersQuestions } from "../../protocol/room/questions.ts";
import { compose } from "../room/client/compose.ts";
import { RoomSession } from "../room/client/session.ts";
import { View } from "../room/client/view.ts";
import { DocumentState } from "./documents/document-state.ts";
import { NotesState } from "./notes/notes-state.ts";
import { QuestionState } from "./questions/question-state.ts";

class WebinarFields implements WebinarSwitches {
  enableShowPresenterVideo = false;
  enableShowParticipants = false;
  enableShowParticipantsVideo = false;
  enableShowParticipantsAudio = false;
  enablePublicChat = false;
  enableOneToOneChat = false;
  enableQuestionandAnswer = false;

  /** Whether the end is near and the stage says so. */
  WN_showWarning = false;
  WN_warningMessage: string | null = null;
  WN_minutesLeft: number | null = null;

  /** The names of speakers who lost the connection and are expected back, by id. */
  missing = new Map<string, string>();
  get missingNames() {
    return [...this.missing.values()].join(" and ");
  }
}

/** What a webinar's host has switched on, and what is open on this page. */
@Service()
class WebinarState extends WebinarFields {
  readonly #view = inject(View);
  readonly #session = inject(RoomSession);

  /** Whether I run this webinar or present in it. */
  get answersAudience() {
    const { ME_me: me } = this.#session;
    return me !== null && answersQuestions(me);
  }

  /** Whether the list of attendees is open. */
  get isShowParticipants() {
    return this.#view.ME_expandLobby && this.#view.ME_toggleAttendeesList;
  }

  toggleWebinarAttendees() {
    this.#view.ME_toggleAttendees();
  }

  WN_clearWebinarDetails() {
    Object.assign(this, new WebinarFields());
  }
}

/** Everything that a webinar's screens show and write into. */
@Service()
export class WebinarService extends compose(WebinarState, QuestionState, DocumentState, NotesState) {}
