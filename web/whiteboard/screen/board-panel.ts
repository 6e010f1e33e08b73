/*
 * Shows the questions about the board and, to those who lead, a second tab with the people and
 * their right to draw. It keeps hardly any state of its own: the tab, the roles and the unsent
 * question live in RoomClient, so they outlast this component. The getters work everything out
 * again from there at each check. Sending goes through sendMessage, which empties the field first
 * and refills it if the room refuses.
 */
import { ChangeDetectionStrategy, Component, inject, ViewChild } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatExpansionModule } from "@angular/material/expansion";
import { MatFormField, MatSuffix } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatTabLink, MatTabNav, MatTabNavPanel } from "@angular/material/tabs";
import { leads } from "../../../protocol/room/rules.ts";
import { TimeAgoPipe } from "../../core/dates/time-ago.ts";
import { EndInView } from "../../core/end-in-view.ts";
import { atOnce, ListEnd } from "../../core/list-end.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { HoldsFocus } from "../../core/look/holds-focus.ts";
import { OnePress } from "../../core/look/one-press.ts";
import { putBack } from "../../core/sentence.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { AttendeesSort } from "../../room/control-bar/attendees-sort.ts";
import { RoomClient } from "../../room/room-client.ts";

/** The panel beside the board: the questions about it, and, for leaders, who may draw. */
@Component({
  selector: "board-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AttendeesSort,
    Avatar,
    EndInView,
    HoldsFocus,
    ListEnd,
    MatButton,
    MatExpansionModule,
    MatFormField,
    MatIcon,
    MatIconButton,
    MatInput,
    MatSuffix,
    MatTabLink,
    MatTabNav,
    MatTabNavPanel,
    OnePress,
    TimeAgoPipe,
  ],
  templateUrl: "./board-panel.html",
  styleUrl: "./board-panel.css",
  host: { class: "panel", role: "complementary", "aria-label": "Board", "[class.covers]": "panel.covers" },
})
export class BoardPanel {
  readonly msService = inject(RoomClient);
  readonly panel = inject(SidePanel);
  @ViewChild(EndInView) questions?: EndInView;
  drawn = atOnce;

  get leads() {
    return this.msService.isHostOrCoHost;
  }

  /** Whether there are questions. Leaders answer even when nobody else may ask. */
  get hasQuestions() {
    // Example: with questions switched off, a co-host still gets true here and an ordinary
    // participant gets false.
    return this.msService._whiteBoardAllowQuestionToPost || this.leads;
  }

  get shown() {
    // A leader always has questions, so this case is for the others alone.
    if (!this.hasQuestions) return "req";
    return this.leads ? this.msService.boardPanelTab : "chat";
  }

  get others() {
    return this.msService.GS_groupedPeers.filter(({ whiteBoardRole }) => whiteBoardRole !== "request");
  }

  get contributors() {
    // Leaves out those who are still asking, as `others` has dropped them already.
    return this.others.filter(({ whiteBoardRole }) => whiteBoardRole === "access");
  }

  readonly isLeader = leads;

  async sendMessage() {
    const room = this.msService;
    const text = room.boardQuestion.trim();
    if (!text) return;
    // Emptied before the wait, so that whatever is typed meanwhile counts as the next question.
    room.boardQuestion = "";
    // The list is missing while the template doesn't render it, hence the question mark.
    this.questions?.toEnd();
    try {
      await room.sendQAChatMessage(text);
    } catch (error) {
      // Joins the unsent text with what was typed during the wait, so neither is lost, and the
      // error still goes on to the caller.
      room.boardQuestion = putBack(text, room.boardQuestion, " ");
      throw error;
    }
  }
}
