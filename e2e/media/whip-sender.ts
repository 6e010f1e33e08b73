/*
 * Runs wholly inside the page: it captures camera and microphone, makes an offer, posts it with
 * the key as bearer token and applies the answer from the response. The status goes back to the
 * caller even when the server refuses, so refusals can be tested too.
 */
import type { Page } from "@playwright/test";

interface Wanted {
  codec?: "H264" | "VP8";
  width?: number;
  height?: number;
}

/** Sends camera and microphone as a streaming program would. The page may end it by the session's address. */
export const streamByWhip = (page: Page, key: string, { codec = "H264", width = 640, height = 360 }: Wanted = {}) =>
  page.evaluate(
    async ({ key, codec, width, height }) => {
      const camera = await navigator.mediaDevices.getUserMedia({ audio: true, video: { width, height } });
      const connection = new RTCPeerConnection();
      for (const track of camera.getTracks()) {
        if (track.kind === "video") track.contentHint = "detail"; // a busy machine sends fewer pictures, not smaller ones
        const sender = connection.addTransceiver(track, { direction: "sendonly", streams: [camera] });
        const codecs = RTCRtpSender.getCapabilities(track.kind)?.codecs ?? [];
        // Preferences shape the offer, so they must be set before it's made. The filter also drops
        // helper formats such as RTX, which have types of their own.
        if (track.kind === "video")
          sender.setCodecPreferences(codecs.filter(({ mimeType }) => mimeType === `video/${codec}`));
      }
      await connection.setLocalDescription();
      // The offer is posted just once, so it has to hold all candidates by then.
      while (connection.iceGatheringState !== "complete") await new Promise((next) => setTimeout(next, 20));
      const headers = { "content-type": "application/sdp", authorization: `Bearer ${key}` };
      const answer = await fetch("/api/whip", {
        method: "POST",
        headers,
        body: connection.localDescription?.sdp ?? "",
      });
      if (answer.ok) await connection.setRemoteDescription({ type: "answer", sdp: await answer.text() });
      return { status: answer.status, session: answer.headers.get("location") ?? "" };
    },
    { key, codec, width, height },
  );
