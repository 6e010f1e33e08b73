import { inject, Service } from "@angular/core";
import { RoomClient } from "../room-client.ts";

export type DeviceSort = "microphone" | "speaker" | "camera";

/** Which microphone, speaker and camera I use, wherever they are chosen. */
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

  /** In place of an empty list. Browsers name no device to a page that hasn't used one yet. */
  whyNone(sort: DeviceSort) {
    if (sort === "speaker") return "Sound plays on your system’s speaker";
    return this.#room.mayHave(sort) ? `Turn your ${sort} on to choose one` : `No ${sort} found`;
  }

  /** Ordered by id, so that a list stays put while devices come and go. */
  listOf(sort: DeviceSort) {
    return [...this.of(sort).known.values()].sort((a, b) => (a.deviceId < b.deviceId ? -1 : 1));
  }

  /** What is on goes on with the chosen device; what is off stays off. */
  async choose(sort: DeviceSort, deviceId: string) {
    if (deviceId === this.of(sort).chosen) return;
    const room = this.#room;
    switch (sort) {
      case "microphone":
        room.chooseDevice("microphone", deviceId);
        return room.changeMicDevice();
      case "speaker":
        room.selectedSpeakerDeviceId = deviceId;
        room.selectedSpeaker = room._speakers.get(deviceId) ?? null;
        return;
      case "camera":
        room.chooseDevice("camera", deviceId);
        return room.changeWebcamDevice();
    }
  }
}
