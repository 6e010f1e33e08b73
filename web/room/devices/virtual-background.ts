import { inject, Service } from "@angular/core";
import { RoomClient } from "../room-client.ts";

export interface BackgroundChoice {
  id: string;
  /** "_None_", "_Blur_", "_Very_Blur_" or a picture's address. */
  path: string;
  name: string;
}

/** What stands behind me in my picture. The room client's camera draws it. */
@Service()
export class VbService {
  readonly #room = inject(RoomClient);
  listOfAllVBImgs: BackgroundChoice[] = [];

  get bIsOSSupported() {
    return this.#room.bIsOSSupported;
  }

  /** Opens my camera for a preview. Rejects when it cannot be opened. */
  setVideoTrack() {
    return this.#room.InitWebcam();
  }

  async changeWebcamVB() {
    await this.#room.changeWebcamDevice();
    this.#room.bIsWebcamChanged = true;
  }

  async choose(choice: BackgroundChoice, webcamDisabled: boolean) {
    this.#room.selectedImageId = choice.id;
    this.#room.bIsVBEnable = choice.path !== "_None_";
    void webcamDisabled;
    await Promise.resolve();
  }

  addNewCustomImage(_event: Event) {}
}
