import type { SceneBox, SceneItem } from "../mix/scene.ts";

/** Something that can stand in the stream: a person of the stage, or what is shared. */
export interface CompositorSource {
  /** "me" for me, a participant's id for others. */
  id: string;
  label: string;
  role: "host" | "cohost" | "presenter" | "guest" | "share";
  isShare: boolean;
  /** The camera is on, or the share moves: until a track brings pictures, the last one stays. */
  hasPicture: boolean;
  track: MediaStreamTrack | null;
  /** What is heard of it; none while it is muted. */
  sound: MediaStreamTrack | null;
  muted: boolean;
  speaking: boolean;
}

export interface Stage {
  share: CompositorSource | null;
  cameras: CompositorSource[];
  /** Of what is presented. */
  sound: MediaStreamTrack | null;
}

/** A source in its place, in pixels of the frame. */
export interface StageTile extends Pick<SceneItem, "fit"> {
  src: CompositorSource;
  box: SceneBox;
  radius: number;
}

const CompositorLayout = {
  gap: 12,
  /** Of the width: the column of cameras beside a share, and how many stand there. */
  sidebarRatio: 0.24,
  maxSidebar: 4,
};

const shape = 16 / 9;

/** Where everything stands: a grid of people, or what is shared with people beside it. */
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

/** Rows are centred, each for itself. */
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
