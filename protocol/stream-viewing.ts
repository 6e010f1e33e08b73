// How a page watches a live stream: plain JSON over a socket, with the requests by which it receives in a room.
import * as v from "valibot";
import { dtlsParameters, rtpCapabilities } from "./room/media.ts";

/** The socket's address for a live stream, before its name. */
export const viewerPath = "/live-streams/";
/** The socket's address for a game, before its name. */
export const gamePath = "/game-streams/app/";
/** Where both are sent to, over WHIP. */
export const whipPath = "/api/whip";

/** A request. Its `id` comes back with the answer. */
const asks = <Name extends string, Data extends v.GenericSchema>(name: Name, data: Data) =>
  v.object({ id: v.pipe(v.number(), v.integer()), name: v.literal(name), data });

export const viewerRequest = v.variant("name", [
  asks("getRouterRtpCapabilities", v.null()),
  asks("createWebRtcTransport", v.null()),
  asks("connectWebRtcTransport", v.object({ dtlsParameters })),
  /** The answer is a list of sound and picture, as far as they are sent. */
  asks("connectConsumers", v.object({ rtpCapabilities })),
  /** Tells that the page is ready for what it has connected. */
  asks("resumeConsumers", v.null()),
]);
export type ViewerRequest = v.InferOutput<typeof viewerRequest>;

/** Milliseconds between signs of life for pages, as browsers don't notice a lost connection while nothing is sent. */
export const viewerPulse = 15_000;

/** An answer. Or unasked: whether the stream is on air, after which the page receives it anew, or a sign of life. */
export type ViewerMessage =
  { id: number; data: unknown } | { id: number; error: string } | { isOnAir: boolean } | { isThere: true };
