/*
 * Lets two people meet over lines that drop packets and reads from the listener's own statistics
 * how much of the voice stays lost. The relays and the watch on connections must be in place
 * before the meeting's pages load, since both work only from the next load on.
 */
import { isNativeHere } from "../../backend/media/start-media.ts";
import { createMeeting, join, start } from "../meeting.ts";
import { expect, test } from "../people.ts";
import { loseOnTheWay } from "./lossy-line.ts";
import { watchConnections } from "./streams.ts";

for (const engine of ["small", "native"] as const)
  test(`a voice has no gaps on lines that lose packets: ${engine} engine`, async ({ backend, person, visitor }) => {
    test.skip(engine === "native" && !isNativeHere, "The native engine is not here");
    await backend.restart({ VIMO_MEDIA: engine });
    const [hanna, ana] = [await person("Hanna Berg"), await visitor()];
    for (const page of [hanna, ana]) await loseOnTheWay(page, 0.05);
    await watchConnections(ana);
    const meeting = await createMeeting(hanna);
    await start(hanna, meeting);
    await join(ana, meeting, "Ana");
    const voice = () =>
      ana.evaluate(async () => {
        const reports = await Promise.all(window.connections.map((connection) => connection.getStats()));
        const streams = reports.flatMap((report) => [...(report.values() as Iterable<RTCInboundRtpStreamStats>)]);
        const { packetsLost = 0, packetsReceived = 0 } = streams.find(({ type }) => type === "inbound-rtp") ?? {};
        return { packetsLost, packetsReceived };
      });
    await expect.poll(async () => (await voice()).packetsReceived).toBeGreaterThan(300);
    const { packetsLost, packetsReceived } = await voice();
    // Each of the two lines loses 5%, so 1 - 0.95 × 0.95, or 9.75%, would be missing. With 300
    // packets received, fewer than 12 may stay lost.
    expect(packetsLost / packetsReceived, "for good").toBeLessThan(0.04); // without being sent again, a tenth
  });
