import type { SceneBox, SceneItem } from "../mix/scene.ts";

/** Something that can be in the stream: a person on the stage, or what is shared. */
export interface CompositorSource {
  /** "me", or another person's id. */
  id: string;
  label: string;
  role: "host" | "cohost" | "presenter" | "guest" | "share";
  isShare: boolean;
  /** Whether the camera is on, or something is shared. Until a track brings pictures, the last one stays. */
  hasPicture: boolean;
  track: MediaStreamTrack | null;
  /** Its sound; null while it is muted. */
  sound: MediaStreamTrack | null;
  muted: boolean;
  speaking: boolean;
}

export interface Stage {
  share: CompositorSource | null;
  cameras: CompositorSource[];
  /** The presentation's sound. */
  sound: MediaStreamTrack | null;
}

/** A source at its place, in pixels of the frame. */
export interface StageTile extends Pick<SceneItem, "fit"> {
  src: CompositorSource;
  box: SceneBox;
  radius: number;
}

const CompositorLayout = {
  gap: 12,
  /** The part of the width for the cameras beside a share, and how many of them fit there. */
  sidebarRatio: 0.24,
  maxSidebar: 4,
};

const shape = 16 / 9;

/** Arranges the stage: people in a grid, or what is shared with people beside it. */
export function layOutStage(
  { share, cameras }: Pick<Stage, "share" | "cameras">,
  width: number,
  height: number,
): StageTile[] {
  const whole = { x: 0, y: 0, w: width, h: height };
  if (!share) {
    const [first] = cameras;
    if (first && cameras.length === 1) return [{ src: first, box: whole, fit: "cover", radius: 0 }];
    return gridOf(cameras.length, width, height).map((box, index) => person(cameras, index, box));
  }
  if (!cameras.length) return [{ src: share, box: whole, fit: "contain", radius: 0 }];
  const { gap, sidebarRatio, maxSidebar } = CompositorLayout;
  const column = Math.round(width * sidebarRatio);
  const count = Math.min(cameras.length, maxSidebar);
  const h = Math.min(Math.round(column / shape), Math.floor((height - gap * (count + 1)) / count));
  const top = Math.round((height - (count * h + (count - 1) * gap)) / 2);
  const shared = { x: gap, y: gap, w: width - column - 3 * gap, h: height - 2 * gap };
  return [
    { src: share, box: shared, fit: "contain", radius: 8 },
    ...Array.from({ length: count }, (_, index) =>
      person(cameras, index, { x: width - column - gap, y: top + index * (h + gap), w: column, h }),
    ),
  ];
}

const person = (cameras: CompositorSource[], index: number, box: SceneBox): StageTile => ({
  src: cameras[index] as CompositorSource,
  box,
  fit: "cover",
  radius: 12,
});

/** A grid with centred rows. */
function gridOf(count: number, width: number, height: number): SceneBox[] {
  const { gap } = CompositorLayout;
  const columns = Math.ceil(Math.sqrt(count));
  const rows = Math.ceil(count / columns);
  const cellWidth = Math.floor((width - gap * (columns + 1)) / columns);
  const cellHeight = Math.floor((height - gap * (rows + 1)) / rows);
  const w = Math.min(cellWidth, Math.floor(cellHeight * shape));
  const h = Math.round(w / shape);
  const top = Math.round((height - (rows * h + (rows - 1) * gap)) / 2);
  return Array.from({ length: count }, (_, index) => {
    const row = Math.floor(index / columns);
    const inRow = Math.min(columns, count - row * columns);
    const left = Math.round((width - (inRow * w + (inRow - 1) * gap)) / 2);
    return { x: left + (index % columns) * (w + gap), y: top + row * (h + gap), w, h };
  });
}
