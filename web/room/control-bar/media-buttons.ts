/*
 * Draws the buttons for microphone, camera and screen, and opens their menus on request. Requests
 * arrive as subjects on the RoomClient, from the keyboard or through openShareMenu, and most end
 * in a lookup of a corner by its label, whose popup is then opened or closed. Where a corner is
 * absent, the settings dialog can take its place. Switching the devices themselves is left to
 * MediaActions, whose RoomClient is shared here.
 */
import { ChangeDetectionStrategy, Component, inject, type QueryList, ViewChildren } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatTooltip } from "@angular/material/tooltip";
import { EventKind } from "../../../protocol/enumerations.ts";
import { letterOf } from "../../core/keys.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { isAdmitted } from "../page/room-screen.ts";
import { BarButton } from "./bar-button.ts";
import { steady } from "./bar-items.ts";
import { BarPopup } from "./bar-popup.ts";
import { CameraMenu } from "./camera-menu.ts";
import { CornerMenu } from "./corner-menu.ts";
import { MediaActions } from "./media-actions.ts";
import { MicrophoneMenu } from "./microphone-menu.ts";
import { PhoneMedia } from "./phone-media.ts";
import { ShareMenu } from "./share-menu.ts";
import type { SettingsTab } from "../devices/meeting-settings-dialog.ts";
import { ViewActions } from "./view-actions.ts";

/** What I send to the room, in every room's bar. A webinar's audience may have only some of it. */
@Component({
  selector: "media-buttons",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BarButton, BarPopup, CameraMenu, CornerMenu, MatTooltip, MicrophoneMenu, ShareMenu],
  templateUrl: "./media-buttons.html",
  styleUrl: "./bar-slot.css",
  styles: ":host { display: contents; }",
  host: { role: "presentation", "(document:keydown)": "handleKeyboardEvent($event)" },
})
export class MediaButtons {
  readonly media = inject(MediaActions);
  readonly phone = inject(PhoneMedia);
  readonly #view = inject(ViewActions);
  readonly #toast = inject(ToastService);
  readonly roomClient = this.media.roomClient;
  @ViewChildren(BarPopup) popups!: QueryList<BarPopup>;
  @ViewChildren(CornerMenu) corners!: QueryList<CornerMenu>;

  constructor() {
    // takeUntilDestroyed without an argument needs an injection context, so these subscriptions
    // have to be made in the constructor. They end with the component.
    const { _privateVideoShareDialogSubject, _privateScreenShareDialogSubject, _echoMenuSubject } = this.roomClient;
    _privateVideoShareDialogSubject.pipe(takeUntilDestroyed()).subscribe((open) => this.#show("Camera", open));
    _privateScreenShareDialogSubject.pipe(takeUntilDestroyed()).subscribe((open) => this.#show("Share", open));
    _echoMenuSubject.pipe(takeUntilDestroyed()).subscribe((word) => this.#showEcho(word === "open"));
    const { _karaokeSettingDialogSubject, _karaokeShareVideoDialogSubject } = this.roomClient;
    _karaokeSettingDialogSubject.pipe(takeUntilDestroyed()).subscribe(() => this.openSettings("videos"));
    _karaokeShareVideoDialogSubject.pipe(takeUntilDestroyed()).subscribe(() => {
      // With an empty playlist the Share menu would have no video to pick, so the settings open at
      // the page for videos instead.
      if (this.roomClient.playlistVideos.length) this.#show("Share", true);
      else void this.openSettings("videos");
    });
  }

  /** Webinars have no More menu. Their row of buttons scrolls. */
  get isWebinar() {
    return this.roomClient.Event_mode === EventKind.Webinar;
  }

  /** Shows the echo's menu in a webinar, whose bar has no button for it. */
  #showEcho(open: boolean) {
    // Outside a webinar this returns before the flag below is reset, so the flag stays as it was
    // for whatever else shows the echo's menu.
    if (!this.isWebinar) return;
    if (open) this.#show("Microphone", true);
    else this.#corner("Microphone")?.popup.closeUnlessUsed();
    this.roomClient.isEchoDetectorPopupVisible = false;
  }

  openShareMenu() {
    this.#show("Share", true);
  }

  #show(label: string, open: boolean) {
    const corner = this.#corner(label);
    // Assigning the state rather than toggling it makes repeated requests harmless: a second
    // "open" leaves an open menu open.
    if (corner) corner.popup.isOpen = open;
    else if (open && label === "Camera") void this.openSettings(); // phones have no corner
  }

  #corner(label: string) {
    // Labels must match those in the template exactly. An absent corner gives undefined, which
    // both callers allow for.
    return this.corners.find((one) => one.label === label);
  }

  /** Whether there is a menu for sharing. In a webinar only for presenters. */
  readonly hasShareMenu = steady(this.roomClient, () => {
    const { ME_me: me } = this.roomClient;
    if (!this.isWebinar) return isAdmitted(this.roomClient);
    return !this.phone.isMobileWebinar && !!(me?.isHost || me?.isWebinarPresenter);
  });

  async openSettings(tab?: SettingsTab) {
    // The popups inside corners belong to another component's view, which this component's own
    // query doesn't reach, so they are gathered separately. All are closed before the dialog
    // opens.
    for (const popup of [...this.popups, ...this.corners.map((corner) => corner.popup)]) popup.isOpen = false;
    await this.#view.onSettings(tab);
  }

  /** Alt and M switch the microphone. On a Mac that is "µ". */
  async handleKeyboardEvent(event: KeyboardEvent) {
    const isM = letterOf(event) === "m" || event.key === "µ";
    // Other keys leave here before preventDefault, so they keep their usual effect.
    if (this.roomClient.ME_me?.isWebinarMicHide || !event.altKey || !isM) return;
    event.preventDefault();
    // A held key fires again and again. Its default is still prevented above, but the microphone
    // switches just once per press.
    if (event.repeat) return;
    await this.media.toggleMic();
    // The state is read after the switch has finished. If the host forbids unmuting, this says
    // "Microphone off", as nothing changed.
    this.#toast.say(this.media.isMicOn ? "Microphone on" : "Microphone off");
  }
}
