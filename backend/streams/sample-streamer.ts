import { MediaStreamTrack, RTCPeerConnection, type RtpPacket, useOPUS, useVP8 } from "werift";
import { Shares } from "../brakes/shares.ts";
import { Refusal } from "../refusal.ts";
import { sampleScene } from "./film-maker.ts";
import { RtpFilm } from "./rtp-film.ts";

/** Milliseconds that a page may take to connect. */
const patience = 10_000;
/** Viewers at a time: each costs the platform a part of a processor, for a stream that is only for trying. */
const mostViewers = 40;

interface Viewer {
  picture: MediaStreamTrack;
  sound: MediaStreamTrack;
}

/** Streams the sample film over WebRTC while somebody watches. */
export class SampleStreamer {
  readonly #viewers = new Set<Viewer>();
  readonly #places = new Shares(mostViewers);
  #film: RtpFilm | null = null;

  /** Answers the offer of a page that wants to watch. */
  async answer(offer: string, payer: string) {
    const leave = this.#places.take(payer, 1, "Many watch this sample now. Try again in a few minutes");
    const connection = new RTCPeerConnection({
      codecs: { audio: [useOPUS()], video: [useVP8()] },
      iceServers: [],
      iceUseDefaultStunServer: false,
    });
    const viewer = { picture: new MediaStreamTrack({ kind: "video" }), sound: new MediaStreamTrack({ kind: "audio" }) };
    let isOver = false;
    const end = () => {
      if (isOver) return;
      isOver = true;
      leave();
      this.#dismiss(viewer);
      void connection.close(); // close() tells the page nothing
    };
    connection.connectionStateChange.subscribe((state) => {
      if (state === "connected") void this.#welcome(viewer);
      if (["disconnected", "failed", "closed"].includes(state)) end();
    });
    setTimeout(() => {
      if (connection.connectionState !== "connected") end();
    }, patience).unref();
    for (const track of [viewer.picture, viewer.sound]) connection.addTransceiver(track, { direction: "sendonly" });
    try {
      // The page's addresses are left out: it finds its way here, and we send nothing to other machines of the house.
      const sdp = offer
        .split("\n")
        .filter((line) => !line.includes("candidate"))
        .join("\n");
      await connection.setRemoteDescription({ type: "offer", sdp }).catch(() => {
        throw new Refusal("This isn't an offer to watch the film");
      });
      await connection.setLocalDescription(await connection.createAnswer());
    } catch (error) {
      end();
      throw error;
    }
    return connection.localDescription?.sdp ?? "";
  }

  close() {
    this.#viewers.clear();
    this.#film?.end();
    this.#film = null;
  }

  async #welcome(viewer: Viewer) {
    this.#viewers.add(viewer);
    if (this.#film) return;
    const film = (this.#film = new RtpFilm(sampleScene, "-b:v", "1500k", "-g", "50"));
    const passTo = (track: keyof Viewer) => (packet: RtpPacket) => {
      for (const one of this.#viewers) one[track].writeRtp(packet);
    };
    film.pictures.add(passTo("picture"));
    film.sounds.add(passTo("sound"));
    await film.play();
  }

  #dismiss(viewer: Viewer) {
    this.#viewers.delete(viewer);
    if (!this.#viewers.size) this.close();
  }
}
