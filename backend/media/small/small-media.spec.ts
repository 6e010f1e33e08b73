import { expect, it } from "vitest";
import type { MediaAddresses } from "../media-engine.ts";
import { SmallMedia } from "./small-media.ts";

it("is found at the addresses that its machine has by then, and where pages are told besides", async () => {
  let own = ["127.0.0.1"];
  const outside = { foundation: "router", priority: 1, protocol: "udp", type: "host" } as const;
  const addresses: MediaAddresses = {
    own: () => own,
    told: (open) => [
      ...open,
      ...open.map(({ port }) => ({ ...outside, ip: "203.0.113.9", address: "203.0.113.9", port })),
    ],
  };
  const media = new SmallMedia(addresses);
  const room = media.openRoom();
  const told = async () => (await room.createTransport("recv")).parameters.iceCandidates.map(({ ip }) => ip);
  expect(await told()).toEqual(["127.0.0.1", "203.0.113.9"]);
  own = ["127.0.0.1", "10.0.0.5"]; // a new network, in which this machine can listen on all it has alone
  expect(await told()).toEqual([...own, "203.0.113.9", "203.0.113.9"]);
  media.close();
});
