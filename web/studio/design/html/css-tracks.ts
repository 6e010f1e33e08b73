/*
 * Turns the running animations of a document into tables of poses, one row per time step.
 * analyseAnimations comes first: it groups the animations by element, works out when they end or
 * repeat, and refuses the document as a whole if one does not fit. Its list goes to
 * sampleTimelines, which sets the animations' clocks by hand and reads each element's matrix and
 * opacity through poseOf. Both answer null for what a flat matrix with opacity can't express.
 */
import { type Track, valuesPerSample } from "../../mix/moving-picture.ts";
import { breathe } from "./layout-frame.ts";

/**
 * The properties that poseOf reads. A keyframe with any other one makes the analysis give up.
 */
const moved = new Set(["opacity", "transform", "translate", "scale", "rotate"]);
const ofKeyframes = new Set(["offset", "computedOffset", "easing", "composite"]);
const mostElements = 32;
const longestLoop = 30_000;
const longestTimeline = 60_000;
const mostSamples = 4000;
const shortestStep = 1000 / 60;
/** Milliseconds of work before the page gets a turn. */
const slice = 6;
const xhtml = "http://www.w3.org/1999/xhtml";

interface MovingElement {
  element: HTMLElement;
  running: Animation[];
  /** When the last of the animations ends that do. */
  end: number;
  /** The time until all other animations have begun. */
  prefix: number;
  /** The time after which all other animations repeat together. */
  loop: number;
}

/** The time after which two repeating things repeat together. */
export const commonMultiple = (a: number, b: number) => {
  // Euclid's algorithm: 2000 and 3000 share 1000, so they repeat together after 6000. A first
  // value of 0 means no loop yet and gives the second.
  const divisor = (one: number, other: number): number => (other ? divisor(other, one % other) : one);
  return a ? (a / divisor(a, b)) * b : b;
};

/** The elements that move and fade as a whole; null when the document's animations do anything else. */
export function analyseAnimations(page: Document): MovingElement[] | null {
  const found = new Map<Element, MovingElement>();
  for (const animation of page.getAnimations()) {
    const effect = animation.effect as KeyframeEffect | null; // style sheets only make these
    const element = effect?.target;
    if (!effect || !element || animation.playbackRate !== 1 || !movesWhole(effect, element)) return null;
    const moving = found.get(element) ?? { element: element as HTMLElement, running: [], end: 0, prefix: 0, loop: 0 };
    found.set(element, moving);
    // A paused animation still enters its element, whose standing pose is then sampled, but adds
    // no time.
    if (animation.playState === "paused") continue;
    moving.running.push(animation);
    const { iterations = 1, direction } = effect.getTiming();
    const { delay = 0, duration } = effect.getComputedTiming();
    const length = typeof duration === "number" ? duration : 0;
    if (!length || !iterations) continue;
    if (iterations === Infinity) {
      // An alternating animation is back at its start after two runs, so 1500 counts as 3000.
      // Whole milliseconds keep the common divisor exact, and at least 1 keeps the loop from being
      // 0, which means none.
      const period = Math.max(1, Math.round(direction?.startsWith("alternate") ? 2 * length : length));
      moving.prefix = Math.max(moving.prefix, delay);
      moving.loop = commonMultiple(moving.loop, period);
      if (moving.loop > longestLoop) return null;
    } else moving.end = Math.max(moving.end, delay + length * iterations);
  }
  const all = [...found.values()];
  // Finite animations must be over before the loop starts, or their movement would repeat with it.
  // One that ends at 5000 beside a loop from 1000 moves the prefix to 5000.
  for (const one of all) if (one.loop) one.prefix = Math.max(one.prefix, one.end);
  const isFit = all.length > 0 && all.length <= mostElements && timelineOf(all) <= longestTimeline;
  return isFit && all.every(({ element }) => standsFreely(element, found)) ? all : null;
}

const timelineOf = (all: readonly MovingElement[]) =>
  Math.max(...all.map(({ end, prefix, loop }) => (loop ? prefix + loop : end)));

function movesWhole(effect: KeyframeEffect, element: Element) {
  const { display, mixBlendMode } = getComputedStyle(element);
  // An svg element directly in HTML has a box like any other; shapes inside it do not.
  const isBox =
    element.namespaceURI === xhtml || (element.localName === "svg" && element.parentElement?.namespaceURI === xhtml);
  const keyframes = effect.getKeyframes();
  return (
    !effect.pseudoElement &&
    effect.composite === "replace" &&
    keyframes.every(({ composite }) => composite === "auto" || composite === "replace") &&
    keyframes.every((keyframe) => Object.keys(keyframe).every((name) => ofKeyframes.has(name) || moved.has(name))) &&
    isBox &&
    !["inline", "contents"].includes(display) &&
    mixBlendMode === "normal"
  );
}

/** Whether the elements around it only change its place. */
function standsFreely(element: Element, found: ReadonlyMap<Element, unknown>) {
  for (let outer = element.parentElement; outer && outer !== outer.ownerDocument.body; outer = outer.parentElement) {
    // An animated element around it was checked by movesWhole and has its own place in the list.
    if (found.has(outer)) continue;
    const style = getComputedStyle(outer);
    const plain = [style.clipPath, style.maskImage, style.backdropFilter, style.rotate, style.scale];
    if (plain.some((value) => value && value !== "none") || style.mixBlendMode !== "normal") return false;
    // Only a pure shift passes: the first four numbers must be those of the identity matrix.
    const { is2D, a, b, c, d } = new DOMMatrix(style.transform);
    if (!is2D || a !== 1 || b !== 0 || c !== 0 || d !== 1) return false;
  }
  return true;
}

/** Plays the animations once, in steps, and notes where each element is; null when one leaves the plane. */
export async function sampleTimelines(all: readonly MovingElement[], signal: AbortSignal) {
  const step = Math.max(shortestStep, timelineOf(all) / mostSamples);
  const tracks = all.map(({ element, running, end, prefix, loop }) => {
    const span = running.length ? (loop ? prefix + loop : end) : 0;
    // Two more than the whole steps: one for time 0 and one past the end. A span of 110 has 6
    // whole steps of 16.7, so 8 samples, the last at 116.7.
    const samples = new Float32Array(valuesPerSample * (Math.floor(span / step) + 2));
    return { element, running, track: { samples, step, prefix: loop ? prefix : 0, loop } satisfies Track };
  });
  // Paused, the clocks stand still while the page has its turn. They are not started again here.
  for (const { running } of tracks) for (const animation of running) animation.pause();
  const most = Math.max(...tracks.map(({ track }) => track.samples.length / valuesPerSample));
  let begun = performance.now();
  for (let sample = 0; sample < most; sample++) {
    // Shorter tracks drop out when they are full, and the longer ones go on.
    const due = tracks.filter(({ track }) => valuesPerSample * sample < track.samples.length);
    // All times are set before any pose is read, so that the browser need not compute styles anew
    // for each element.
    for (const { running } of due) for (const animation of running) animation.currentTime = sample * step;
    for (const { element, track } of due) {
      const pose = poseOf(element);
      if (!pose) return null;
      track.samples.set(pose, valuesPerSample * sample);
    }
    if (performance.now() - begun < slice) continue;
    await breathe();
    // Stopping rejects the promise; null is kept for poses that don't fit.
    signal.throwIfAborted();
    begun = performance.now();
  }
  return new Map<Element, Track>(tracks.map(({ element, track }) => [element, track]));
}

function poseOf(element: HTMLElement) {
  const { translate, rotate, scale, transform, opacity } = getComputedStyle(element);
  // SVG elements have no offset size, so their client size stands in.
  const [width, height] = [element.offsetWidth || element.clientWidth, element.offsetHeight || element.clientHeight];
  const numbers = (value: string) => (value && value !== "none" ? value.split(/\s+/) : []);
  const [x = "0", y = "0", depth = "0"] = numbers(translate);
  const axis = numbers(rotate);
  // Taking the angle off leaves the axis: nothing for "45deg", but "x" for "x 45deg", which turns
  // out of the plane and gives null below.
  const angle = parseFloat(axis.pop() ?? "0"); // computed angles are in degrees
  // A single number scales both ways.
  const [growth = "1", growthDown = growth] = numbers(scale);
  const length = (value: string, whole: number) => parseFloat(value) * (value.endsWith("%") ? whole / 100 : 1) || 0;
  if (parseFloat(depth) || (axis.length && axis[0] !== "z")) return null;
  // CSS applies the single properties in this order, before transform; another order would give
  // other places. A translate of 50% on a width of 200 is a shift by 100.
  const matrix = new DOMMatrix()
    .translateSelf(length(x, width), length(y, height))
    .rotateSelf(angle)
    .scaleSelf(parseFloat(growth), parseFloat(growthDown))
    .multiplySelf(new DOMMatrix(transform));
  const { a, b, c, d, e, f, is2D } = matrix;
  return is2D && [a, b, c, d, e, f].every(Number.isFinite) ? [a, b, c, d, e, f, Number(opacity)] : null;
}
