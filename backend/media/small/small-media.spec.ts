/*
 * Checks the small engine from outside: which addresses pages are told, when a flood of packets is
 * noticed, and whether encrypted sound arrives. Two tests open real transports through SmallMedia.
 * The flood test builds a SmallTransport on a bare object instead of a socket, so that it can push
 * packets in directly.
 */
import { ProtectionProfileAeadAes128Gcm, ProtectionProfileAes128CmHmacSha1_80, RtpHeader } from "werift";
import { expect, it, vi } from "vitest";
import { connectMedia, dtlsParameters } from "../../../e2e/media/connection.ts";
import { type MediaAddresses, mostPackets, thisMachineAlone } from "../media-engine.ts";
import type { IceLiteSocket } from "./ice-lite-socket.ts";
import { localDtlsParameters } from "./secure-channel.ts";
import { SmallMedia } from "./small-media.ts";
import { SmallTransport } from "./small-transport.ts";

it("is found at the addresses that its machine has by then, and where pages are told besides", async () => {
  let own = ["127.0.0.1"];
  const outside = { foundation: "router", priority: 1, protocol: "udp", type: "host" } as const;
  const addresses: MediaAddresses = {
    own: () => own,
    // One open port gives two candidates, its own and one at the outside address, so two own
    // addresses give four.
    told: (open) => [
      ...open,
      ...open.map(({ port }) => ({ ...outside, ip: "203.0.113.9", address: "203.0.113.9", port })),
    ],
  };
  const media = new SmallMedia(addresses);
  const room = media.openRoom();
  // Opens a new transport per call, because the candidates are settled when a transport opens.
  const told = async () => (await room.createTransport("recv")).parameters.iceCandidates.map(({ ip }) => ip);
  expect(await told()).toEqual(["127.0.0.1", "203.0.113.9"]);
  own = ["127.0.0.1", "10.0.0.5"]; // a new network, in which this machine can listen on all it has alone
  expect(await told()).toEqual([...own, "203.0.113.9", "203.0.113.9"]);
  media.close();
});

it.each([
  ["tells of", 1, 1],
  ["bears less than", 0.1, 0],
])("%s a flood of small packets that nobody can read", async (_, part, times) => {
  // The transport replaces onPacket with its own handler, and the test feeds packets in by calling
  // it.
  const socket = { onPacket: (_packet: Buffer) => {}, checkLiveness: vi.fn(), close: () => {} };
  const transport = new SmallTransport("send", socket as unknown as IceLiteSocket, await localDtlsParameters());
  let told = 0;
  transport.flooded.add(() => told++);
  // Bytes 128 and 0 lead to the RTP path, where the packet is counted and then dropped for lack of
  // a channel. The limit is per second and the first report comes after about half a second, so
  // the full number is twice what is allowed and a tenth is a fifth of it.
  for (let packet = 0; packet < mostPackets * part; packet++) socket.onPacket(Buffer.from([128, 0, 1]));
  // A report looks for a flood before it checks liveness, so the count is settled once this call
  // is seen.
  await expect.poll(() => socket.checkLiveness.mock.calls.length).toBe(1);
  transport.close();
  expect(told).toBe(times);
});

it.each([
  ["the best way", ProtectionProfileAeadAes128Gcm],
  ["the way that all have to know", ProtectionProfileAes128CmHmacSha1_80],
])("receives what is encrypted in %s", async (_, profile) => {
  const media = new SmallMedia(thisMachineAlone);
  const transport = await media.openRoom().createTransport("send");
  const connecting = connectMedia(transport.parameters, undefined, profile);
  await transport.connect(dtlsParameters);
  const { sendMedia, close } = await connecting;
  const codecs = [{ mimeType: "audio/opus" as const, payloadType: 97, clockRate: 48_000, channels: 2 }];
  const producer = await transport.produce({ kind: "audio", rtpParameters: { codecs, encodings: [{ ssrc: 1 }] } });
  // The score begins at 0 and is told when it changes, so a first report without loss brings 10.
  const heard = new Promise((done) => producer.scored.add(done));
  for (let sequenceNumber = 1; sequenceNumber <= 20; sequenceNumber++)
    sendMedia(
      new RtpHeader({ ssrc: 1, payloadType: 97, sequenceNumber, timestamp: 960 * sequenceNumber }),
      Buffer.alloc(40),
    );
  expect(await heard).toBe(10);
  close();
  media.close();
});
