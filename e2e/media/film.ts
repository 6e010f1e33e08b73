import { RtpFilm } from "../../backend/streams/rtp-film.ts";

const scene = "testsrc2=s=320x180:r=30 [pictures]; sine=frequency=440 [sound]";

/** A moving picture and a steady tone, which any number of people can send as theirs. */
export class Film extends RtpFilm {
  constructor() {
    super(scene, "-b:v", "300k", "-g", "30");
  }
}
