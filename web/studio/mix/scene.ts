import type { Schedule } from "./schedule.ts";

/** In pixels of the scene. */
export interface SceneBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** One picture of a scene. */
export interface SceneItem {
  /** The name of its track or picture in the mixer. */
  source: string;
  /** The name of a picture that is shown until the source has one. */
  standIn?: string;
  box: SceneBox;
  /** "cover" crops the picture to its box, "contain" shows all of it, "fill" stretches it. */
  fit: "cover" | "contain" | "fill";
  /** The colour behind a picture that doesn't fill its box. */
  ground?: string;
  radius?: number;
  /** A line inside the box's edge. */
  line?: { colour: string; width: number };
  /** Clockwise, in degrees. */
  rotation?: number;
  opacity?: number;
  /** When it is shown, and how it moves. */
  schedule?: Schedule;
}

/** What to show, lowest first. The lowest item must fill the frame, as nothing else covers the last picture. */
export interface Scene {
  width: number;
  height: number;
  items: readonly SceneItem[];
  /** Whether the page draws some of it again for each moment. */
  isSampled?: boolean;
}
