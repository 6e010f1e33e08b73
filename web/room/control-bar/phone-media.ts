/*
 * Chooses the next camera or sound output for a phone and carries out the change, or explains in a
 * toast why it can't. The flip button is limited to a webinar's panelists on mobile browsers. For
 * sound, one getter finds the device to change to, and the label, the icon and the switch all
 * derive from it, so the button shows where the sound would go, not where it is.
 */
import { inject, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import { isPanelist } from "../../../protocol/room/rules.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { headset } from "../client/speaker-choice.ts";
import { DeviceChoice } from "../devices/device-choice.ts";
import { RoomClient } from "../room-client.ts";

/**
 * Matches labels such as "Speakerphone", "Built-in" and "built in", in any case.
 */
const builtIn = /speaker|built-?\s?in/i;
/** Names that stand for another device in the list. */
const aliases = ["default", "communications"];

/** What phones have instead of menus for devices: buttons for the other camera, and for another way for the sound. */
@Service()
export class PhoneMedia {
  readonly #room = inject(RoomClient);
  readonly #choice = inject(DeviceChoice);
  readonly #toast = inject(ToastService);

  get isMobileWebinar() {
    return this.#room.Event_mode === EventKind.Webinar && this.#room.isMobileWebBrowser();
  }

  get canFlipMobileCamera() {
    const { ME_me: me } = this.#room;
    if (!this.isMobileWebinar || !me) return false;
    return isPanelist(me) && !me.isWebinarVideoHide && !me.isVideoDisabledByHost;
  }

  async flipMobileCamera() {
    // A press is ignored while the webcam is still busy with an earlier change.
    if (!this.canFlipMobileCamera || this.#room.ME_me?.webcamInProgress) return;
    if (this.#room.ME_videoVisible) await this.#room.changeWebcam();
    else this.#toast.toast("Turn your camera on to flip it.", ToastKind.Info, 3000);
  }

  /** The speaker or headset to which the sound would change. */
  get nextMobileAudioOutput() {
    const { selectedSpeaker, selectedSpeakerDeviceId, _speakers } = this.#room;
    // Looks for the opposite sort: from a headset to a built-in speaker, from anything else to a
    // headset. Without a selected speaker the label counts as empty.
    const wanted = headset.test(selectedSpeaker?.label ?? "") ? builtIn : headset;
    // Takes the first match in the list's order, or undefined if there is none. Aliases are
    // skipped because they could stand for the device in use under another id.
    return [..._speakers.values()].find(
      ({ deviceId, label }) =>
        deviceId !== selectedSpeakerDeviceId && !aliases.includes(deviceId) && wanted.test(label),
    );
  }

  get mobileAudioRouteLabel() {
    const label = this.nextMobileAudioOutput?.label ?? "";
    // Bluetooth is tested first, so "Bluetooth headset" gives "Bluetooth". No next device, or an
    // unfamiliar label, gives "Speaker".
    if (/bluetooth|airpods|buds/i.test(label)) return "Bluetooth";
    return /headset|headphone|earphone/i.test(label) ? "Headset" : "Speaker";
  }

  get mobileAudioRouteIcon() {
    return { Bluetooth: "bluetooth_audio", Headset: "headset", Speaker: "volume_up" }[this.mobileAudioRouteLabel];
  }

  switchMobileAudioRoute() {
    const next = this.nextMobileAudioOutput;
    // Browsers without setSinkId can't redirect sound from a page, so they get the hint, as do
    // phones with no other device to offer.
    if (next && "setSinkId" in HTMLMediaElement.prototype) void this.#choice.choose("speaker", next.deviceId);
    else
      this.#toast.toast(
        "Use your phone's audio output controls to switch between Speaker and your connected Bluetooth or headset.",
        ToastKind.Info,
        6000,
      );
  }
}
