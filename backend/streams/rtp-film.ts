import { type ChildProcess, spawn } from "node:child_process";
import { createSocket, type Socket } from "node:dgram";
import { once } from "node:events";
import { RtpPacket } from "werift";
import { Listeners } from "../listeners.ts";

const vp8 = ["-c:v", "libvpx", "-deadline", "realtime", "-cpu-used", "8", "-threads", "1"];
const opus = ["-c:a", "libopus", "-b:a", "32k"];

/** A film that FFmpeg plays in real time, as packets. */
export class RtpFilm {
  readonly pictures = new Listeners<[RtpPacket]>();
  readonly sounds = new Listeners<[RtpPacket]>();
  readonly #source: readonly string[];
  readonly #quality: readonly string[];
  readonly #sockets: Socket[] = [];
  #ffmpeg: ChildProcess | undefined;

  /** `source` is a filter of FFmpeg that makes `[pictures]` and `[sound]`. */
  constructor(source: string, ...quality: string[]) {
    const inTime = "[pictures] realtime [shown]; [sound] aresample=48000, asetnsamples=960, arealtime [heard]";
    this.#source = ["-filter_complex", `${source}; ${inTime}`.replace(/\s+/g, " ")];
    this.#quality = quality;
  }

  async play() {
    const pictures = ["-map", "[shown]", ...vp8, ...this.#quality, "-f", "rtp", await this.#receive(this.pictures)];
    const sounds = ["-map", "[heard]", ...opus, "-f", "rtp", await this.#receive(this.sounds)];
    const program = process.env["FFMPEG_BIN"] || "ffmpeg";
    this.#ffmpeg = spawn(program, ["-nostdin", "-loglevel", "fatal", ...this.#source, ...pictures, ...sounds], {
      stdio: ["ignore", "ignore", "inherit"],
    });
    this.#ffmpeg.on("error", (error) => console.error("streams: FFmpeg can't play", error));
    process.once("exit", this.end);
  }

  /** Opens a socket for packets, and gives its address. Should we be killed, nobody listens there and FFmpeg ends. */
  async #receive(packets: Listeners<[RtpPacket]>) {
    const port = await this.#listen((packet) => packets.call(RtpPacket.deSerialize(packet)));
    const reports = await this.#listen(() => {}); // FFmpeg ends without a listener for these, too
    return `rtp://127.0.0.1:${String(port)}?rtcpport=${String(reports)}&pkt_size=1200&connect=1`;
  }

  async #listen(receive: (packet: Buffer) => void) {
    const socket = createSocket("udp4", receive);
    this.#sockets.push(socket);
    socket.bind(0, "127.0.0.1");
    await once(socket, "listening");
    return socket.address().port;
  }

  readonly end = () => {
    process.off("exit", this.end);
    this.#ffmpeg?.kill();
    for (const socket of this.#sockets.splice(0)) socket.close();
  };
}
