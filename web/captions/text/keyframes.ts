/** One step of an animation, at `offset` from 0 to 1. */
export interface Keyframe {
  offset: number;
  opacity?: number;
  scaleX?: number;
  scaleY?: number;
  rotation?: number;
}

export const fadeKey = (offset: number, opacity: number): Keyframe => ({ offset, opacity });

/**
 * scaleKey(0.5, 1.2) scales both axes by 1.2, with rotation 0 and no opacity property. Only
 * undefined leaves opacity out, so a 0 is kept.
 */
export const scaleKey = (offset: number, scale: number, opacity?: number, rotation = 0): Keyframe => ({
  offset,
  scaleX: scale,
  scaleY: scale,
  ...(opacity !== undefined && { opacity }),
  rotation,
});

export const timelineLayer = (selector: string, keyframes: Keyframe[], easing = "ease-in-out") => ({
  selector,
  keyframes,
  easing,
});
