import { inject, Service } from "@angular/core";
import { RoomClient } from "../room-client.ts";

export type DeviceSort = "microphone" | "speaker" | "camera";

/** The microphone, speaker and camera that I use, wherever they are chosen. */
@Service()
export class DeviceChoice {
  readonly #room = inject(RoomClient);

  of(sort: DeviceSort) {
    const room = this.#room;
    switch (sort) {
      case "microphone":
        return { icon: "mic", label: "Microphone", known: room._mics, chosen: room.selectedMicDeviceId };
      case "speaker":
        return {
          icon: "volume_up",
          label: "Speaker",
          known: room._speakers,
          chosen: room.selectedSpeaker?.deviceId ?? null,
        };
      case "camera":
        return { icon: "videocam", label: "Camera", known: room._webcams, chosen: room.selectedWebcamDeviceId };
    }
  }

  /** What to say in place of an empty list. Browsers name no device to a page that hasn't used one yet. */
  whyNone(sort: DeviceSort) {
    if (sort === "speaker") return "Sound plays on your system’s speaker";
    return this.#room.mayHave(sort) ? `Turn your ${sort} on to choose one` : `No ${sort} found`;
  }

  /** Devices of one kind, ordered by id, so that a list stays as it is while others come and go. */
  listOf(sort: DeviceSort) {
    return [...this.of(sort).known.values()].sort((a, b) => (a.deviceId < b.deviceId ? -1 : 1));
  }

  /** Chooses a device. If the former one is on, the new one takes over now, otherwise when it is turned on. */
  async choose(sort: DeviceSort, deviceId: string) {
    if (deviceId === this.of(sort).chosen) return;
    const room = this.#room;
    switch (sort) {
      case "microphone":
        room.chooseDevice("microphone", deviceId);
        return room.changeMicDevice();
      case "speaker":
        room.chooseSpeaker(deviceId);
        return;
      case "camera":
        room.chooseDevice("camera", deviceId);
        return room.changeWebcamDevice();
    }
  }
}
