/** What stands behind the person: the room itself, blurred by so many pixels, or a picture. */
export type BackgroundEffect<Picture> = { blur: number } | { picture: Picture };

/** What the page tells its worker; the streams come with the first message. */
export interface BackgroundOrder {
  effect: BackgroundEffect<ImageBitmap>;
  streams?: { camera: ReadableStream<VideoFrame>; processed: WritableStream<VideoFrame> };
}

export type BackgroundAnswer = { started: true } | { failure: string };
