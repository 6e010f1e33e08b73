import type { Locator, Page } from "@playwright/test";

declare global {
  interface Window {
    connections: RTCPeerConnection[];
  }
}

/** Lets `reaching` and `leaving` work from the next page load on. */
export const watchConnections = (page: Page) =>
  page.addInitScript(() => {
    window.connections = [];
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration);
        window.connections.push(this);
      }
    };
  });

/** How many people's sound or pictures arrive at a page, whether it plays them or not. */
export const reaching = (page: Page, media: "audio" | "video") => flowing(page, media, "inbound-rtp");
/** How many streams a page sends, of which each size of a picture counts. */
export const leaving = (page: Page, media: "audio" | "video") => flowing(page, media, "outbound-rtp");

const flowing = (page: Page, media: "audio" | "video", direction: "inbound-rtp" | "outbound-rtp") =>
  page.evaluate(
    async ([media, direction]) => {
      const packets = async () => {
        const reports = await Promise.all(window.connections.map((connection) => connection.getStats()));
        const streams = reports.flatMap((report) => [
          ...(report.values() as Iterable<RTCInboundRtpStreamStats & RTCOutboundRtpStreamStats>),
        ]);
        return streams.flatMap(({ type, kind, packetsReceived = 0, packetsSent = 0 }) =>
          type === direction && kind === media ? packetsReceived + packetsSent : [],
        );
      };
      const before = await packets();
      await new Promise((later) => setTimeout(later, 1500)); // the fake microphone beeps once a second
      return (await packets()).filter((count, stream) => count > (before[stream] ?? 0)).length;
    },
    [media, direction] as const,
  );

/** Lets its user turn to another page, or back to this one. */
export const turnAway = (page: Page, isAway = true) =>
  page.evaluate((isHidden) => {
    Object.defineProperty(document, "hidden", { get: () => isHidden, configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  }, isAway);

/** The loudest moment, within a second, of what a video plays. */
export const loudnessOf = (video: Locator) =>
  video.evaluate(async (video: HTMLVideoElement) => {
    const audio = new AudioContext();
    const analyser = new AnalyserNode(audio, { fftSize: 4096 });
    audio.createMediaStreamSource(video.srcObject as MediaStream).connect(analyser);
    const samples = new Float32Array(4096);
    let loudest = 0;
    for (let turn = 0; turn < 14; turn++) {
      await new Promise((next) => setTimeout(next, 80)); // the fake microphone beeps once a second
      analyser.getFloatTimeDomainData(samples);
      loudest = Math.max(loudest, ...samples);
    }
    await audio.close();
    return loudest;
  });
