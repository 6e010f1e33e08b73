/*
 * Puts a relay of UDP sockets between a page and the media server. A script in the page rewrites
 * the server's candidates in each remote description, so that the browser sends to a local port
 * that `lossyPortTo` opens in the test's process. There, chance decides for each packet, in either
 * direction, whether it's passed on.
 */
import { createSocket, type Socket } from "node:dgram";
import { once } from "node:events";
import type { Page } from "@playwright/test";

declare global {
  interface Window {
    lossyPortTo: (port: number) => Promise<number>;
  }
}

/** Loses a share of all packets of sound and pictures, each way, from the next page load on. */
export async function loseOnTheWay(page: Page, share: number) {
  const sockets: Socket[] = [];
  const open = async () => {
    const socket = createSocket("udp4");
    sockets.push(socket);
    socket.bind(0, "127.0.0.1");
    await once(socket, "listening");
    return socket;
  };
  const arrives = () => Math.random() >= share;

  await page.exposeFunction("lossyPortTo", async (port: number) => {
    const near = await open();
    const onward = async (browserPort: number) => {
      const far = await open();
      far.on("message", (packet) => arrives() && near.send(packet, browserPort, "127.0.0.1"));
      return far;
    };
    // Each port of the browser gets its own socket towards the server, so answers find their way
    // back. The map holds promises, so packets that come while a socket still opens don't open
    // another.
    const ways = new Map<number, Promise<Socket>>(); // browsers try several at once
    near.on("message", (packet, { port: browserPort }) => {
      const way = ways.get(browserPort) ?? onward(browserPort);
      ways.set(browserPort, way);
      if (arrives()) void way.then((far) => far.send(packet, port, "127.0.0.1"));
    });
    return near.address().port;
  });
  page.once("close", () => {
    for (const socket of sockets) socket.close();
  });

  await page.addInitScript(() => {
    const ports = new WeakMap<RTCPeerConnection, Promise<number>>();
    const { prototype } = RTCPeerConnection;
    type Describe = (this: RTCPeerConnection, description: RTCSessionDescriptionInit) => Promise<void>;
    const setRemote: Describe = prototype.setRemoteDescription;
    prototype.setRemoteDescription = async function (description: RTCSessionDescriptionInit) {
      const { type, sdp = "" } = description;
      const [, port] = /^a=candidate:.* udp \d+ \S+ (\d+) /im.exec(sdp) ?? [];
      // A later description for the same connection, as after an ICE restart, keeps its relay.
      const near = ports.get(this) ?? window.lossyPortTo(Number(port));
      ports.set(this, near);
      const lossy = `$1 127.0.0.1 ${String(await near)} `;
      // Candidates for TCP have to go, or the browser could get around the relay.
      const told = sdp
        .replace(/^a=candidate:.* tcp .*\r\n/gim, "")
        .replace(/^(a=candidate:.* udp \d+) \S+ \d+ /gim, lossy);
      await setRemote.call(this, { type, sdp: told });
    };
  });
}
