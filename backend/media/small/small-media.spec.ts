import { expect, it } from "vitest";
import { SmallMedia } from "./small-media.ts";

it.each([
  ["this machine", undefined, ["127.0.0.1"]],
  ["its network, and that of a VPN", [{ ip: "10.0.0.5" }, { ip: "10.8.0.2" }], ["10.0.0.5", "10.8.0.2"]],
  ["a router before it", [{ ip: "10.0.0.5", announcedAddress: "203.0.113.9" }], ["10.0.0.5", "203.0.113.9"]],
])("is found from %s", async (_, addresses, told) => {
  // Listens on all of a machine's addresses: a single one here isn't this machine's.
  const media = new SmallMedia(addresses && [...addresses, { ip: "192.168.7.5" }]);
  const { iceCandidates } = (await media.openRoom().createTransport("recv")).parameters;
  expect(iceCandidates.map(({ address }) => address)).toEqual(addresses ? [...told, "192.168.7.5"] : told);
  media.close();
});
