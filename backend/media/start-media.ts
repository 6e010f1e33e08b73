import { existsSync } from "node:fs";
import { availableParallelism } from "node:os";
import { join } from "node:path";
import { WrongSetting } from "../settings.ts";
import { type MediaAddresses, type MediaEngine, thisMachineAlone } from "./media-engine.ts";
import { SmallMedia } from "./small/small-media.ts";

const program = process.platform === "win32" ? "mediasoup-worker.exe" : "mediasoup-worker";
const installed = join(import.meta.dirname, "../../node_modules/mediasoup/worker/out/Release", program);

/** Whether the native engine's program is there. It isn't part of its package and has to be downloaded. */
export const isNativeHere = existsSync(process.env["MEDIASOUP_WORKER_BIN"] || installed);

export interface MediaSettings {
  /** Which engine to use; by default the native one, where it runs. */
  engine?: "native" | "small" | undefined;
  addresses?: MediaAddresses;
  /** The first port, UDP and TCP: each process takes the next one. By default any free ones. */
  firstPort?: number | undefined;
  processes?: number;
}

export async function startMedia({
  engine,
  addresses = thisMachineAlone,
  firstPort,
  processes = availableParallelism(),
}: MediaSettings = {}): Promise<MediaEngine> {
  const small = () => new SmallMedia(addresses);
  const named = process.env["MEDIASOUP_WORKER_BIN"];
  if (named && engine !== "small" && !existsSync(named))
    console.warn(`media: there is no program at ${named}, which MEDIASOUP_WORKER_BIN names`);
  if (engine === "small" || (!engine && !isNativeHere)) return small();
  if (!isNativeHere)
    throw new WrongSetting(
      "VIMO_MEDIA=native needs its program, which each start tries to download. There is one for Linux 6, Macs and Windows",
    );
  try {
    const { NativeMedia } = await import("./native/native-media.ts");
    return await NativeMedia.start(processes, addresses, firstPort);
  } catch (error) {
    if (engine || error instanceof WrongSetting) throw error;
    console.warn("media: the native engine does not start", error);
    return small();
  }
}
