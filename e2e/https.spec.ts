/*
 * Lets two visitors meet through a proxy that ends https in front of a back end on a local port. A
 * browser asks `way` for a tunnel, `https` decrypts what comes through it, and the plain bytes are
 * piped to the back end and back.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import { type AddressInfo, connect } from "node:net";
import { createServer as createTlsServer } from "node:tls";
import { createSelfSignedCertificate, HashAlgorithm, NamedCurveAlgorithm, SignatureAlgorithm } from "werift";
import { createMeeting, join, seesAndHears, start, withCamera } from "./meeting.ts";
import { test } from "./people.ts";
import { signUp } from "./visitors.ts";

/** An address of no machine, which leads to `openProxy`. */
const address = "https://192.0.2.1";

/** Brings https to a back end, and people to it. */
async function openProxy(backend: string) {
  const signature = { hash: HashAlgorithm.sha256_4, signature: SignatureAlgorithm.ecdsa_3 };
  const { certPem, keyPem } = await createSelfSignedCertificate(signature, NamedCurveAlgorithm.secp256r1_23);
  const https = createTlsServer({ cert: certPem, key: keyPem }, (visitor) => {
    const inside = connect(Number(new URL(backend).port), "127.0.0.1");
    for (const end of [visitor, inside]) end.on("error", () => {}); // pages close while they load
    visitor.pipe(inside).pipe(visitor);
  });
  // The wanted target is ignored, so every tunnel ends here. The 200 must go out before the TLS
  // server gets the socket, as the browser starts its handshake only then. `https` never listens
  // on a port of its own.
  const way = createServer().on("connect", (_, visitor) => {
    visitor.write("HTTP/1.1 200 OK\r\n\r\n");
    https.emit("connection", visitor);
  });
  await once(way.listen(0, "127.0.0.1"), "listening");
  return { server: `http://127.0.0.1:${String((way.address() as AddressInfo).port)}`, close: () => way.close() };
}

test("two people meet on a platform behind a proxy that brings https", async ({ backend, visitor }) => {
  // Keeps the url from before the restart, since the proxy reads its port on each connection and
  // `signUp` uses it too.
  const inside = { url: backend.url };
  const proxy = await openProxy(inside.url);
  await backend.restart({ VIMO_PUBLIC_URL: address });
  const open = () => visitor({ proxy, ignoreHTTPSErrors: true });
  const [ana, bo] = [await open(), await open()];
  await signUp(ana, inside, "Ana Lopez");
  const meeting = await createMeeting(ana);
  await start(ana, meeting, withCamera);
  await join(bo, meeting, "Bo", withCamera);
  await Promise.all([seesAndHears(ana, "Bo"), seesAndHears(bo, "Ana")]);
  proxy.close();
});
