import * as v from "valibot";
import { flag, WhiteBoardRole } from "../enumerations.ts";
import { count, shortList, shortText } from "../texts.ts";
import { request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** The step of a gesture to which a record belongs. */
export const WbOpKind = {
  draw: "draw",
  drag: "drag",
  typing: "typing",
  resize: "resize",
  focusOut: "focusOut",
  updatePencil: "updatePencil",
  move: "move",
  borderColor: "borderColor",
  fillColor: "fillColor",
} as const;
export type WbOpKind = (typeof WbOpKind)[keyof typeof WbOpKind];

export const boardLimits = {
  /** Points of one line. A longer one goes on as the next. */
  points: 5000,
  letters: 20_000,
  /** Letters of everything on a board. */
  size: 10_000_000,
  objects: 20_000,
  pictures: 100,
  questions: 200,
};

/** A part of the board's width or height. What lies far outside could only hide something. */
const fraction = v.pipe(v.number(), v.minValue(-2), v.maxValue(3));
/** The points of a line, checked as one value: a full board has a million, and this takes a tenth of the time. */
const way = v.custom<number[]>(
  (points) =>
    Array.isArray(points) &&
    points.length <= 2 * boardLimits.points &&
    points.every((value) => typeof value === "number" && value >= -2 && value <= 3),
  "This line is too long",
);
const fractionText = v.pipe(
  v.string(),
  v.maxLength(30),
  v.check((text) => text.trim() !== "" && Math.abs(Number(text)) <= 3),
);
/** A colour. An address must not pass, as a fill may be one. */
const colour = v.pipe(v.string(), v.regex(/^(#[0-9a-f]{3,8}|[a-z]{3,24}|rgba?\([\d\s.,%/]{5,40}\))$/i));
const markup = shortText(boardLimits.letters, "This text is too long");

const border = { shapeBorderColor: colour };
const colours = { ...border, shapeFillColor: colour };
const place = { x: fraction, y: fraction };
const size = { width: fractionText, height: fractionText };
const box = {
  text: markup,
  style: shortText(1000),
  tleft: fraction,
  ttop: fraction,
  twidth: fraction,
  theight: fraction,
};

/** Every kind of object with its fields. */
const kinds = {
  pencil: {
    points: way,
    pencilColor: colour,
    pencilThickness: v.union([
      v.pipe(v.number(), v.minValue(1), v.maxValue(100)),
      v.pipe(v.string(), v.regex(/^\d\d?$/)),
    ]),
  },
  ellipse: { ...place, rx: fraction, ry: fraction, ...colours },
  rectangle: { ...place, ...size, ...colours },
  triangle: {
    points: v.pipe(
      v.string(),
      v.regex(/^M( -?[\d.]{1,20}){2} L( -?[\d.]{1,20}){2} H -?[\d.]{1,20} L( -?[\d.]{1,20}){2}$/),
    ),
    ...colours,
  },
  line: { x1: fractionText, y1: fractionText, x2: fractionText, y2: fractionText, ...border },
  text: box,
  sticky: box,
  image: { ...place, ...size, src: v.pipe(v.string(), v.regex(/^[\w.-]{1,100}$/)) },
};
export type WbKind = keyof typeof kinds;
const wbKinds = Object.keys(kinds) as WbKind[];

/** The kind, a number and eight random digits, so that two people never make the same id. */
const objectId = v.pipe(v.string(), v.regex(/^[a-z]{1,20}\d{1,15}-[0-9a-f]{8}$/));
const sent = {
  /** Filled in by the room. */
  personName: v.optional(shortText(200)),
  /** The sender's running number, so that a record that arrives twice counts once. */
  idCount: v.optional(count(1e9)),
};

const drawn = <K extends WbKind, Fields extends v.ObjectEntries>(type: K, fields: Fields) =>
  v.object({
    id: objectId,
    objDrawDragTypingResize: v.literal(WbOpKind.draw),
    /** Filled in by the room: the order in which objects lie on each other. */
    place: v.optional(count(1e9)),
    ...sent,
    type: v.literal(type),
    ...fields,
  });
/** An object on the board, as the record that draws it as it is now. */
export const wbObject = v.variant("type", [
  drawn("pencil", kinds.pencil),
  drawn("ellipse", kinds.ellipse),
  drawn("rectangle", kinds.rectangle),
  drawn("triangle", kinds.triangle),
  drawn("line", kinds.line),
  drawn("text", kinds.text),
  drawn("sticky", kinds.sticky),
  drawn("image", kinds.image),
]);
export type WbObject = v.InferOutput<typeof wbObject>;

const wbChange = v.object({
  type: v.picklist(wbKinds),
  id: objectId,
  objDrawDragTypingResize: v.picklist(["move", "drag", "resize", "typing", "focusOut", "borderColor", "fillColor"]),
  /** The first point of `points`, which are a line's points from there on. */
  from: v.optional(count(1e6)),
  ...sent,
  ...v.partial(
    v.object({
      ...kinds.ellipse,
      ...kinds.rectangle,
      ...kinds.line,
      ...kinds.text,
      points: v.union([kinds.pencil.points, kinds.triangle.points]),
    }),
  ).entries,
});
export type WbChange = v.InferOutput<typeof wbChange>;

const wbData = v.union([
  wbObject,
  wbChange,
  v.object({ type: v.literal("removeObj"), id: objectId, ...sent }),
  v.object({ type: v.literal("clearAll"), ...sent }),
]);
/** One thing that somebody did on the board. */
export type WbData = v.InferOutput<typeof wbData>;

const cursor = v.object({
  name: shortText(200),
  x: v.union([fraction, v.literal("")]),
  y: v.union([fraction, v.literal("")]),
  host: v.boolean(),
  /** False when it is to be removed. */
  type: v.boolean(),
});
export type CursorShare = v.InferOutput<typeof cursor>;
const personsCursor = v.object({ ...cursor.entries, id: shortId });
export type PersonsCursor = v.InferOutput<typeof personsCursor>;

const undoRedo = v.picklist(["undo", "redo"]);
const stepTaken = v.object({
  data: undoRedo,
  /** The step that was undone or done again, and what its objects are now. */
  res: v.object({ pop: wbData, objects: v.array(wbData) }),
});
const entry = v.union([v.object({ by: shortId, record: wbData }), v.object({ by: shortId, undoRedo: stepTaken })]);
export type WbEntry = v.InferOutput<typeof entry>;

const access = v.object({
  id: shortId,
  value: v.picklist([WhiteBoardRole.Access, WhiteBoardRole.Wait, WhiteBoardRole.Remove]),
});
const opening = v.object({ id: shortId, value: flag });
const hostControls = v.object({ whiteBoardAllowQuestionToPost: v.boolean(), whiteBoardQA_ReqAccessPanel: v.boolean() });

const written = { text: v.pipe(v.string(), v.trim(), v.nonEmpty("Write something first"), v.maxLength(2000)) };
const question = v.object({
  ...written,
  userName: v.string(),
  srcId: shortId,
  timestamp: v.number(),
  isByHost: v.optional(v.boolean(), false),
});
export type BoardQuestion = v.InferOutput<typeof question>;

const objects = shortList(wbObject, boardLimits.objects);

/** Letters of a board that are sent at once, as the room's signs of life wait behind them. The rest comes later. */
export const boardSlice = 200_000;

export const whiteboard = {
  requests: {
    /** Opens the board for the whole room, or closes it. */
    boardHostAccess: request(opening),
    startStopTransparentWb: request(v.boolean()),
    /** Few of them, as they interrupt the hosts. */
    boardAccessRequest: requestUpTo({ times: 5 })(),
    boardCancelRequest: request(),
    /** Lets somebody draw, or no longer. */
    boardAllow: request(access),
    boardHostControlsUpdateWithToggle: request(hostControls),
    shareWbData: requestUpTo({ letters: 100_000, times: 1000 })(wbData),
    undoRedo: requestUpTo({ times: 1000 })(undoRedo),
    shareCursorToPeer: requestUpTo({ times: 1000 })(cursor),
    /** Adds a part of a board that was kept as a file. */
    shareBwbFileData: requestUpTo({ letters: 1.1 * boardSlice })(v.object({ data: objects, img: objects })),
    /**
     * The objects above this place, up to `next`; the first part begins at 0, the last one has no `next`. From the
     * first one on the page is told of every change. `heard` is the number of its own last record, `board` another one
     * for each board that was opened.
     */
    fetchAllWBData: requestUpTo({ times: 200 })(count(1e9), objects, {
      img: objects,
      next: v.nullable(v.number()),
      heard: v.number(),
      board: v.number(),
    }),
    sendQAMessageToEveryone: requestUpTo({ letters: 5000 })(v.object({ message: v.object(written) }), question),
  },
  notifications: {
    /** Everything that happened since the last of these, in the room's order, also my own records. */
    newWbData: v.object({ entries: v.array(entry), cursors: v.array(personsCursor) }),
    boardHostAccess: opening,
    startStopTransparentWb: v.boolean(),
    boardAccessRequest: shortId,
    boardCancelRequest: shortId,
    boardAllow: access,
    boardHostControlsUpdateWithToggle: hostControls,
    sendQAMessageToEveryone: v.object({ message: question }),
  },
  snapshot: {
    isWhiteBoardRunning: v.boolean(),
    isTransparentWb: v.boolean(),
    whiteBoardAllowQuestionToPost: v.boolean(),
    chatQAMessages: v.array(question),
  },
};
