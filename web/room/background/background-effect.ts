/** What is behind the person: the room itself, blurred by so many pixels, or a picture. */
export type BackgroundEffect<Picture> = { blur: number } | { picture: Picture };
