import { detectDeviceAsync, Device, type types } from "mediasoup-client";
import { Chrome111 } from "mediasoup-client/handlers/Chrome111";
import { Firefox120 } from "mediasoup-client/handlers/Firefox120";
import { Safari12 } from "mediasoup-client/handlers/Safari12";

const handlers = new Map(Object.entries({ Chrome111, Firefox120, Safari12 }));
const kinds = ["audio", "video"] as const;

/**
 * Extensions of packets, such as the one that says whose they are, are there for sound and pictures. The library
 * finds each for the kind that was offered last: a picture that is sent before a microphone in its offer, as it has
 * the place of an earlier one, would go without them, and reach nobody.
 */
const forBothKinds = ({ headerExtensions = [], ...others }: types.RtpCapabilities): types.RtpCapabilities => ({
  ...others,
  headerExtensions: headerExtensions.flatMap((extension) => kinds.map((kind) => ({ ...extension, kind }))),
});

/** Makes the media library's device for this browser. Rejects if it isn't known. */
export async function openDevice() {
  const handler = handlers.get((await detectDeviceAsync()) ?? "")?.createFactory({});
  if (!handler) return Device.factory();
  const factory = ({ getSendExtendedRtpCapabilities: match, ...options }: types.HandlerOptions) =>
    handler.factory({ ...options, getSendExtendedRtpCapabilities: (native) => match(forBothKinds(native)) });
  return new Device({ handlerFactory: { ...handler, factory } });
}
