// How a page watches a live stream: plain JSON over a socket, with the requests by which it receives in a room.
import * as v from "valibot";
import { dtlsParameters, rtpCapabilities } from "./room/media.ts";

/** What follows this in the socket's address names the stream. */
export const viewerPath = "/live-streams/";
/** The same for the games of an event. */
export const gamePath = "/game-streams/app/";
/** Where both are sent, over WHIP. */
export const whipPath = "/api/whip";

/** `id` comes back with the answer. */
const asks = <Name extends string, Data extends v.GenericSchema>(name: Name, data: Data) =>
  v.object({ id: v.pipe(v.number(), v.integer()), name: v.literal(name), data });

export const viewerRequest = v.variant("name", [
  asks("getRouterRtpCapabilities", v.null()),
  asks("createWebRtcTransport", v.null()),
  asks("connectWebRtcTransport", v.object({ dtlsParameters })),
  /** Answered with a list: sound and picture, as far as they are sent. */
  asks("connectConsumers", v.object({ rtpCapabilities })),
  /** The page is ready for what it has connected. */
  asks("resumeConsumers", v.null()),
]);
export type ViewerRequest = v.InferOutput<typeof viewerRequest>;

/** How often a page hears that the connection stands, as browsers don't tell of one that was lost while nothing was sent. */
export const viewerPulse = 15_000;

/** An answer; or, unasked, whether the stream is on air: with each true the page receives anew; or a sign of life. */
export type ViewerMessage =
  { id: number; data: unknown } | { id: number; error: string } | { isOnAir: boolean } | { isThere: true };
