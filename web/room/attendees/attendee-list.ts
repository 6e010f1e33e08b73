/*
 * Feeds the people panel of an event and decides, mostly by whether the event is a webinar, who is
 * listed, which menu each person gets and who may export. Its getters read the room and webinar
 * services afresh, so apart from the search text it keeps no state of its own. `people` is the
 * unfiltered group, from which the count and the raised hands are taken. `tilesOf` receives the
 * others who were found and puts my own entry in front.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { isPanelist, leads } from "../../../protocol/room/rules.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { isFoundIn } from "../../../protocol/found-in.ts";
import { LongList } from "../../core/long-list.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { WebinarService } from "../../webinar/webinar-service.ts";
import { Named } from "../../core/look/named.ts";
import { OnePress } from "../../core/look/one-press.ts";
import { SearchField } from "../../core/look/search-field.ts";
import { AttendeesSort } from "../control-bar/attendees-sort.ts";
import { isAdmitted } from "../page/room-screen.ts";
import { RoomClient } from "../room-client.ts";
import { CalmLines } from "../tiles/calm-lines.ts";
import { PeerActions } from "../tiles/peer-actions.ts";
import { OwnMicrophone } from "../tiles/own-microphone.ts";
import { microphoneState } from "../tiles/peer-indicators.ts";
import { canChat, namesOf, peerMenuLines } from "../tiles/peer-menu-lines.ts";
import { PeerMicrophone } from "../tiles/peer-microphone.ts";
import { type Person, PersonTile } from "../tiles/person-tile.ts";
import { AttendeeExport } from "./attendee-export.ts";
import { attendeeMenuLines } from "./attendee-menu-lines.ts";
import { NameSearch } from "./name-search.ts";
import { ReactionSigns } from "./reaction-signs.ts";

/** The people in the event: me first, and then everybody in a group, by name. In a webinar raised hands come before. */
@Component({
  selector: "attendee-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AttendeesSort,
    Avatar,
    CalmLines,
    LongList,
    MatButton,
    MatIcon,
    MatIconButton,
    MatMenu,
    MatMenuContent,
    MatMenuItem,
    MatMenuTrigger,
    NameSearch,
    Named,
    OnePress,
    OwnMicrophone,
    PeerMicrophone,
    PersonTile,
    ReactionSigns,
    SearchField,
  ],
  templateUrl: "./attendee-list.html",
  styleUrl: "./attendee-list.css",
})
export class AttendeeList {
  readonly roomClient = inject(RoomClient);
  readonly actions = inject(PeerActions);
  readonly export = inject(AttendeeExport);
  readonly chatService = inject(ChatService);
  readonly #webinar = inject(WebinarService);
  /**
   * Angular templates reach only members of the class, so imported functions such as this one are
   * held in fields.
   */
  readonly isFoundIn = isFoundIn;
  readonly microphoneState = microphoneState;
  readonly canChat = canChat;
  readonly namesOf = namesOf;

  searchkey = "";

  get leads() {
    return this.roomClient.isHostOrCoHost;
  }

  get isAdmitted() {
    // Inside the getter the bare name means the imported function, so this doesn't call itself.
    return isAdmitted(this.roomClient);
  }

  get isWebinar() {
    return this.roomClient.Event_mode === EventKind.Webinar;
  }

  /** The people to list. A webinar's stage is in sight, so there it is only the audience. */
  get people() {
    return this.isWebinar ? this.roomClient.GS_nonPanelGroupPeers : this.roomClient.GS_groupedPeers;
  }

  get listsMe() {
    // A webinar's panelists are on the stage and not in its audience, so they don't find
    // themselves in this list.
    return !this.isWebinar || !this.roomClient.GS_isMeInPanelGroup;
  }

  /** Whether people are shown as tiles: in a webinar whose audience may be seen. They are heard from the stage. */
  get showsVideos() {
    return this.isWebinar && this.#webinar.enableShowParticipantsVideo;
  }
  readonly twoColumns = () => 2;

  /** Me, if I am listed, and the others who were found. */
  tilesOf(others: readonly PeerRecord[]): readonly Person[] {
    // The others come in already filtered, so my own name has to be matched here. Without a record
    // of me yet, an empty name is compared.
    const isListed = this.listsMe && isFoundIn(this.roomClient.ME_me?.displayName ?? "", this.searchkey);
    return isListed ? [null, ...others] : others;
  }

  /** The ids of a webinar's guests who want to speak, in their turn. They are first in its list. */
  get hands() {
    if (!this.isWebinar) return "";
    const raised = this.people.filter(({ isRaiseHand }) => isRaiseHand);
    // `filter` has made a new array, so sorting in place leaves the room's list as it is. With a
    // raised at 200 and b at 100 the result is "b a"; a hand without a time counts as 0 and comes
    // first.
    return raised
      .sort((a, b) => (a.handRaisedAt ?? 0) - (b.handRaisedAt ?? 0))
      .map(({ id }) => id)
      .join(" ");
  }

  get count() {
    return this.people.length + (this.listsMe && this.roomClient.GS_myGroupId ? 1 : 0);
  }

  get mayExport() {
    return this.isWebinar ? isPanelist(this.roomClient.ME_me) : this.leads;
  }

  readonly isLeader = leads;

  chatLabelOf({ id, displayName }: PeerRecord) {
    // Somebody without an entry has 0 unread messages, and the label then ends after "privately".
    // With 3 it ends in ", 3 unread".
    const { [id]: unread = 0 } = this.chatService.unreadPrivateChatCounts;
    return `Message ${displayName} privately${unread ? `, ${String(unread)} unread` : ""}`;
  }

  linesOf(peer: PeerRecord) {
    if (!this.isWebinar) return attendeeMenuLines(peer, this.roomClient);
    const { enablePublicChat } = this.#webinar;
    // In a webinar the list holds only the audience, so nobody in it is a stage peer.
    const state = { bInviteOptionVisible: false, isStagePeer: false, enablePublicChat };
    return peerMenuLines({ room: this.roomClient, peer, ...state }).filter(({ run }) => run !== "openChat");
  }

  get isConference() {
    return this.roomClient.Event_mode === EventKind.Conference;
  }

  async openCreatePanel() {
    // The dialog's code is loaded when it is first opened; later openings reuse the module.
    const { CreatePanel } = await import("./create-panel.ts");
    // With `disableClose`, Escape and a click outside don't discard the choices made so far.
    openOnce(this.roomClient.dialog, CreatePanel, { id: "create-panel", disableClose: true });
  }

  closeAttendeeList() {
    this.roomClient.ME_toggleAttendeesList = this.roomClient.ME_expandLobby = false;
  }
}
