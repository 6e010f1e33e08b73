import { existsSync } from "node:fs";
import { availableParallelism } from "node:os";
import { join } from "node:path";
import type { MediaAddress } from "../public-address.ts";
import { WrongSetting } from "../settings.ts";
import type { MediaEngine } from "./media-engine.ts";
import { SmallMedia } from "./small/small-media.ts";

const program = process.platform === "win32" ? "mediasoup-worker.exe" : "mediasoup-worker";
const installed = join(import.meta.dirname, "../../node_modules/mediasoup/worker/out/Release", program);

/** The native engine's program is no part of its package: it may be missing where nothing could be downloaded. */
export const isNativeHere = existsSync(process.env["MEDIASOUP_WORKER_BIN"] || installed);

export interface MediaSettings {
  /** Without a choice the native one, where it runs. */
  engine?: "native" | "small" | undefined;
  /** Without addresses pages of this machine find the media. */
  addresses?: MediaAddress[];
  /** Each process takes one from here on, UDP and TCP; without it any free ones. */
  firstPort?: number | undefined;
  processes?: number;
}

export async function startMedia({
  engine,
  addresses = [{ ip: "127.0.0.1" }],
  firstPort,
  processes = availableParallelism(),
}: MediaSettings = {}): Promise<MediaEngine> {
  const small = () => new SmallMedia(addresses);
  if (engine === "small" || (!engine && !isNativeHere)) return small();
  const listenInfos = Array.from({ length: processes }, (_, place) =>
    addresses.flatMap((address) =>
      (["udp", "tcp"] as const).map((protocol) => ({
        protocol,
        ...address,
        ...(firstPort && { port: firstPort + place }),
      })),
    ),
  );
  try {
    const { NativeMedia } = await import("./native/native-media.ts");
    return await NativeMedia.start(listenInfos);
  } catch (error) {
    if (engine || error instanceof WrongSetting) throw error;
    console.warn("media: the native engine does not start", error);
    return small();
  }
}
