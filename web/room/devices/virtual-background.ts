/*
 * Keeps the list of backgrounds and turns a choice into calls on the room client, which holds the
 * chosen id and does the drawing. choose sorts by path: the three marked paths go to disableVB or
 * blurVB, anything else is a picture for changeImage. Pictures that the user adds join the same
 * list, so they are chosen in the same way.
 */
import { inject, Service } from "@angular/core";
import { dataUrlOf } from "../../core/data-url.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { BackgroundPipeline } from "../background/background-pipeline.ts";
import { RoomClient } from "../room-client.ts";

/**
 * The id is what selectedImageId is compared with, so it must be unique in the list.
 */
export interface BackgroundChoice {
  id: string;
  /** "_None_", "_Blur_", "_Very_Blur_" or a picture's address. */
  path: string;
  name: string;
}

const strongBlurId = "id12";
/**
 * Blur radius by the level that blurVB takes.
 */
const blurRadius = { 1: 5, 2: 13 };

const pictures = [
  "Bright office",
  "Bookshelf",
  "Living room",
  "Brick wall",
  "Studio",
  "City at dusk",
  "Mountains",
  "Beach",
  "Forest",
  "Night sky",
  "Party lights",
  "Waves",
];

/** The backgrounds for my picture, and which one is chosen. The room client's camera draws it. */
@Service()
export class VbService {
  readonly #room = inject(RoomClient);
  readonly #toast = inject(ToastService);
  #ownPictures = 0;

  listOfAllVBImgs: BackgroundChoice[] = [
    { id: "id0", path: "_None_", name: "None" },
    { id: "id11", path: "_Blur_", name: "Blur" },
    { id: strongBlurId, path: "_Very_Blur_", name: "Strong blur" },
    ...pictures.map((name) => {
      // "City at dusk" becomes "city-at-dusk", which is both the id and the name of the svg file.
      // Renaming a picture above therefore means renaming its file.
      const file = name.toLowerCase().replaceAll(" ", "-");
      return { id: file, path: `assets/image/virtualBackground/${file}.svg`, name };
    }),
  ];

  get bIsOSSupported() {
    return this.#room.bIsOSSupported && BackgroundPipeline.isSupported;
  }

  /** Opens my camera for a preview. */
  setVideoTrack() {
    return this.#room.InitWebcam();
  }

  choose({ id, path }: BackgroundChoice) {
    if (path === "_None_") return this.disableVB();
    if (path === "_Blur_") return this.blurVB(1);
    if (path === "_Very_Blur_") return this.blurVB(2);
    return this.changeImage(path, id);
  }

  async blurVB(level: 1 | 2) {
    this.#room.blurIntensity = level;
    this.#room.selectedImageId = level === 1 ? "id11" : strongBlurId;
    if (this.bIsOSSupported) await this.#room.changeBackground({ blur: blurRadius[level] });
  }

  async changeImage(path: string, id: string) {
    if (!this.bIsOSSupported) return;
    // The tile is marked before the picture has loaded, so the former id is kept for a failure.
    const before = this.#room.selectedImageId;
    this.#room.selectedImageId = id;
    try {
      await this.#room.changeBackground({ picture: path });
    } catch {
      // Goes back only if this picture is still the chosen one. Otherwise a slow failure would
      // undo a choice made in the meantime.
      if (this.#room.selectedImageId === id) this.#room.selectedImageId = before;
      this.#toast.toast("This picture can’t be shown. Choose another one.", ToastKind.Danger, 5000);
    }
  }

  async disableVB() {
    this.#room.selectedImageId = "id0";
    if (this.#room.bIsVBEnable) await this.#room.DisableVirtualBackground();
  }

  /** Adds a picture of the user's own. It stays on this machine, until the page is closed. */
  async addNewCustomImage(event: Event) {
    const file = (event.target as HTMLInputElement).files?.[0];
    if (!file) return;
    const image = new Image();
    try {
      image.src = await dataUrlOf(file);
      // Rejects for a file that the browser can't show as an image, so such a file never gets into
      // the list.
      await image.decode();
    } catch {
      this.#toast.toast(`“${file.name}” is not a picture that can be shown here.`, ToastKind.Danger, 5000);
      return;
    }
    // Own pictures get the ids "1", "2" and so on, which can't clash with "id0" or the file names
    // above.
    this.listOfAllVBImgs.push({ id: String(++this.#ownPictures), path: image.src, name: file.name });
  }
}
