/*
 * Holds the state of the header: which panel is open, what element it hangs on, and which buttons
 * and texts the person gets. Nearly all of it is worked out from the room client at each redraw,
 * so only the panel and its origin are kept here. Presses either change that panel or go on to the
 * room, the captions or the transcripts. The switches are built once from the room and read its
 * state themselves.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { EventKind } from "../../../protocol/enumerations.ts";
import { eventKinds } from "../../../protocol/event-kinds.ts";
import { TranscriptStudioService } from "../../captions/studio/transcript-studio.ts";
import { startCaptions } from "../../captions/open-caption-settings.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { AppCalendar } from "../../events/dashboard/app-calendar.ts";
import { RecordingPillComponent, RecordingStatusChipComponent } from "../../recording/indicators.ts";
import { RecordButton } from "../../recording/record-button.ts";
import { Named } from "../../core/look/named.ts";
import { BarPopup } from "../control-bar/bar-popup.ts";
import { ViewActions } from "../control-bar/view-actions.ts";
import { mayWalk } from "../groups/room-places.ts";
import { isAdmitted } from "../page/room-screen.ts";
import { RoomClient } from "../room-client.ts";
import { GroupsMenu } from "./groups-menu.ts";
import { NotificationsList } from "./notifications-list.ts";
import { PhoneSwitches } from "./phone-switches.ts";
import { ReactionMenus } from "./reaction-menus.ts";
import { groupSwitches, mediaSwitches } from "./room-switches.ts";
import { SpeakingPeople } from "./speaking-people.ts";
import { SwitchList } from "./switch-list.ts";
import { TitleSlot } from "./title-slot.ts";

/**
 * The names serve as keys for the open panel, and the list of buttons below must use the same
 * ones.
 */
type Panel = "Groups" | "Notifications" | "Lobby and groups" | "Calendar" | "Sound and video";

/** The header: what goes on in this meeting, and what its hosts can switch. One panel is open at a time. */
@Component({
  selector: "top-bar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AppCalendar,
    BarPopup,
    GroupsMenu,
    MatButton,
    MatIcon,
    MatIconButton,
    Named,
    NotificationsList,
    PhoneSwitches,
    ReactionMenus,
    RecordButton,
    RecordingPillComponent,
    RecordingStatusChipComponent,
    SpeakingPeople,
    SwitchList,
    TitleSlot,
  ],
  templateUrl: "./top-bar.html",
  styleUrls: ["./header-row.css", "./top-bar.css"],
  host: { role: "banner" },
})
export class TopBar {
  readonly roomClient = inject(RoomClient);
  readonly actions = inject(ViewActions);
  readonly notificationService = inject(ToastService);
  readonly #dialog = inject(MatDialog);
  readonly #transcripts = inject(TranscriptStudioService);
  /**
   * Field initialisers run from top to bottom, so the room client has to be injected above these
   * two.
   */
  readonly groupSwitches = groupSwitches(this.roomClient);
  readonly mediaSwitches = mediaSwitches(this.roomClient);

  /**
   * The conditions are functions, as the role, the kind of event and the user may change while the
   * header stands. The const assertion keeps the panel names as literals that fit the type Panel.
   */
  readonly panelButtons = [
    {
      panel: "Lobby and groups",
      icon: "shield_person",
      isOffered: () => this.roomClient.isHostOrCoHost && eventKinds[this.roomClient.Event_mode].hasLobby,
    },
    { panel: "Calendar", icon: "calendar_month", isOffered: () => !!this.roomClient.appState.CurrentUser },
    { panel: "Sound and video", icon: "voice_over_off", isOffered: () => this.roomClient.isHostOrCoHost },
  ] as const;

  constructor() {
    // Loads the calendar before it is opened, so that it shows at once on a busy machine, too.
    const timer = setTimeout(() => void import("../../events/dashboard/app-calendar.ts").catch(() => {}), 2000);
    // If the header goes within the 2 seconds, the calendar isn't loaded for nothing.
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(timer);
    });
  }

  /**
   * One value for all panels, so opening one closes the other. Null means that none is open.
   */
  panel: Panel | null = null;
  /**
   * Has no value until the first panel is opened.
   */
  origin!: HTMLElement;

  /** Whether I am past the lobby's door. Outside there is nothing to read or record. */
  get isAdmitted() {
    return isAdmitted(this.roomClient);
  }

  get hasGroups() {
    // Asks for both, so a person who still waits outside gets no groups even where walking is
    // allowed.
    return this.isAdmitted && mayWalk(this.roomClient);
  }

  get isPhone() {
    // Needs a mobile browser and a normal event; other kinds of event count as no phone here, even
    // on one.
    return isMobileWebBrowser && this.roomClient.Event_mode === EventKind.Normal;
  }

  get seesReactions() {
    const { ME_me: me } = this.roomClient;
    return !!me && (me.isHost || me.isWebinarPresenter || !me.isWebinarAttendeesHide);
  }

  get readsCaptions() {
    return this.roomClient.ME_me?.isCCDisplaying ?? false;
  }

  get captionText() {
    return this.readsCaptions ? "Stop Closed Caption" : "Start Closed Caption";
  }

  startCCClick() {
    return startCaptions(this.roomClient, this.#dialog);
  }

  async disableClosedCaption() {
    await this.roomClient.disableClosedCaption();
  }

  toggleTranscript() {
    // The room's state decides the direction, so the toggle stays right if the transcript was
    // closed in another way.
    if (this.roomClient.ME_isViewCCFull) this.#transcripts.close();
    else this.#transcripts.open();
  }

  get bellText() {
    const { nPendingNotifications: count } = this.notificationService;
    // With 3 pending this reads "Notifications, 3 new". Zero gives the bare word.
    return count ? `Notifications, ${String(count)} new` : "Notifications";
  }

  /** Opens a panel, or closes it if it is open. */
  open(panel: Panel, { currentTarget }: Event) {
    // With "Calendar" open, pressing its button gives null, and pressing "Sound and video" goes
    // straight to that panel.
    this.panel = this.panel === panel ? null : panel;
    // The current target is the button that listens, while the target could be the icon inside it.
    // The browser clears it once the event has been handled, so it must be read at once.
    this.origin = currentTarget as HTMLElement;
  }

  onBellIconClick(click: Event) {
    // Happens with the press that closes the list too, so what arrived while it was open also
    // counts as seen.
    this.notificationService.markAsSeen();
    this.open("Notifications", click);
  }
}
