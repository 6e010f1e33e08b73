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
  /** The name under which the mixer has the track or picture. */
  source: string;
  /** Shown until the source has a picture. */
  standIn?: string;
  box: SceneBox;
  /** "cover" crops the picture to its box, "contain" shows all of it, "fill" stretches it. */
  fit: "cover" | "contain" | "fill";
  /** Behind a picture that doesn't fill its box. */
  ground?: string;
  radius?: number;
  /** A line inside the box's edge. */
  line?: { colour: string; width: number };
  /** Clockwise, in degrees. */
  rotation?: number;
  opacity?: number;
  /** It is seen only then, and moves by it. */
  schedule?: Schedule;
}

/** What is to be seen, lowest first. The lowest fills the frame: nothing else covers what was there before. */
export interface Scene {
  width: number;
  height: number;
  items: readonly SceneItem[];
  /** The page draws some of it anew for each moment. */
  isSampled?: boolean;
}
