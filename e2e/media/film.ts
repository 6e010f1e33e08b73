import { type ChildProcess, spawn } from "node:child_process";
import { createSocket, type Socket } from "node:dgram";
import { once } from "node:events";
import { RtpPacket } from "werift";
import { Listeners } from "../../backend/listeners.ts";

const picture = ["-f", "lavfi", "-i", "testsrc2=s=320x180:r=30"];
const sound = ["-f", "lavfi", "-i", "sine=frequency=440"];
const vp8 = ["-c:v", "libvpx", "-deadline", "realtime", "-cpu-used", "8", "-b:v", "300k", "-g", "30", "-threads", "1"];
const opus = ["-c:a", "libopus", "-b:a", "32k"];

/** A moving picture and a steady tone, which any number of people can send as theirs. */
export class Film {
  readonly pictures = new Listeners<[RtpPacket]>();
  readonly sounds = new Listeners<[RtpPacket]>();
  readonly #sockets: Socket[] = [];
  #ffmpeg: ChildProcess | undefined;

  async play() {
    const pictures = ["-map", "0:v", ...vp8, "-f", "rtp", await this.#receive(this.pictures)];
    const sounds = ["-map", "1:a", ...opus, "-f", "rtp", await this.#receive(this.sounds)];
    const film = ["-loglevel", "error", "-re", ...picture, "-re", ...sound, ...pictures, ...sounds];
    this.#ffmpeg = spawn("ffmpeg", film, { stdio: ["ignore", "ignore", "inherit"] });
  }

  /** Gives the address to which the packets go. */
  async #receive(packets: Listeners<[RtpPacket]>) {
    const socket = createSocket("udp4", (packet) => packets.call(RtpPacket.deSerialize(packet)));
    this.#sockets.push(socket);
    socket.bind(0, "127.0.0.1");
    await once(socket, "listening");
    return `rtp://127.0.0.1:${String(socket.address().port)}?pkt_size=1200`;
  }

  end() {
    this.#ffmpeg?.kill();
    for (const socket of this.#sockets) socket.close();
  }
}
