/*
 * Keeps the stage's background in the look and turns it into a layer to paint. Colour and picture
 * are stored in StudioLook's config, so a change there shows in the next paintBackground call;
 * loaded pictures are cached here by URL.
 */
import { inject, Service } from "@angular/core";
import { type Painting, paintingOfImage } from "../mix/painting.ts";
import { pictureOfFile } from "../picture-file.ts";
import { LoadedPictures } from "./loaded-pictures.ts";
import { boxInScene, type StageLayer, studioFrame, wholeStage } from "./studio-frame.ts";
import { StudioLook } from "./studio-look.ts";

/** What is behind everything: a picture, or a colour without one. */
@Service()
export class Background {
  readonly #look = inject(StudioLook);
  readonly #pictures = new LoadedPictures();

  get backgroundColor() {
    return this.#look.config.bgColor;
  }
  get backgroundFile() {
    return this.#look.config.bgFile;
  }

  updateBackgroundColor(bgColor: string) {
    this.#look.change({ bgColor });
  }

  /** Takes a picture. Rejects anything else, with words for the user. */
  async setBackgroundFile(file: File) {
    const { src } = await pictureOfFile(file, 1.5 * studioFrame.width);
    this.#look.change({ bgFile: { name: file.name.slice(0, 255), url: src } });
  }

  /**
   * Works on a copy, so the current config is not altered in place, and replaces it whole, because
   * the key has to be gone.
   */
  removeBackgroundFile() {
    const config = { ...this.#look.config };
    delete config.bgFile;
    this.#look.replace(config);
  }

  paintBackground(scale: number): StageLayer {
    const box = boxInScene(wholeStage, scale);
    const url = this.backgroundFile?.url;
    // Drops pictures of earlier backgrounds from the cache; without a URL it empties it.
    this.#pictures.keepOnly(new Set(url ? [url] : []));
    const picture = url ? this.#pictures.get(url) : undefined;
    const paintings = new Map<string, Painting>();
    const painting = picture && paintingOfImage(picture.name, picture.image, box.w, box.h);
    if (painting) paintings.set(painting.name, painting);
    // While there is no picture, or it is not loaded yet, the item still carries the colour as its
    // ground.
    const item = { source: painting?.name ?? "", box, fit: "fill", ground: this.backgroundColor } as const;
    return { items: [item], paintings };
  }
}
