/*
 * Takes one UDP socket through ICE, DTLS and SRTP by hand, in an order that can't change. Binding
 * requests go out first, and the first datagram to come back shows that the path works. Only then
 * does the DTLS handshake run, and its keys feed the session that encrypts what `sendMedia` sends.
 * The certificate is made once, when the module loads, so all connections share it and its
 * fingerprints can be told to the server before any handshake.
 */
import { createSocket } from "node:dgram";
import { once } from "node:events";
import type { DtlsFingerprint } from "mediasoup-client/types";
import {
  classes,
  DtlsClient,
  keyLength,
  Message,
  methods,
  ProtectionProfileAeadAes128Gcm,
  RTCDtlsTransport,
  type RtpHeader,
  saltLength,
  type SrtpProfile,
  SrtpSession,
} from "werift";
import type { MediaTransport } from "../../backend/media/media-engine.ts";

const certificate = await RTCDtlsTransport.generateCertificate();
export const dtlsParameters = {
  role: "client" as const,
  fingerprints: certificate.getFingerprints() as DtlsFingerprint[],
};

/**
 * Connects to the media server as a page does, without one. `client.send` takes any bytes, as a data channel would.
 * `profile` is the one way of encrypting that it knows.
 */
export async function connectMedia(
  { iceParameters, iceCandidates }: Pick<MediaTransport["parameters"], "iceParameters" | "iceCandidates">,
  onMedia: (packet: Buffer) => void = () => {},
  profile: SrtpProfile = ProtectionProfileAeadAes128Gcm,
) {
  const socket = createSocket({ type: "udp4", lookup: (host, _options, done) => done(null, host, 4) });
  const server = iceCandidates[0];
  if (!server) throw new Error("No candidate");
  const send = async (packet: Buffer) => void socket.send(packet, server.port, server.address);
  const client = new DtlsClient({
    cert: certificate.certPem,
    key: certificate.privateKey,
    signatureHash: certificate.signatureHash,
    srtpProfiles: [profile],
    extendedMasterSecret: true,
    peerIdentityMode: "authenticated-single-peer",
    transport: {
      type: "ice",
      address: { address: server.address, family: "IPv4", port: server.port },
      closed: false,
      peerAuthenticated: true,
      onData: () => {},
      send,
      close: async () => {},
    },
  });
  socket.on("message", (packet) => {
    const [first = 0, second = 0] = packet;
    // All protocols share the port and are told apart by the first byte: 20 to 63 is DTLS, 128 and
    // above is RTP or RTCP. Answers to the checks begin with 0 or 1 and match neither.
    if (first >= 20 && first < 64) client.transport.socket.onData(packet, [server.address, server.port]);
    // A second byte of 192 to 223 means RTCP. Payload type 96 gives 96, or 224 with the marker
    // bit, so such media passes. It's handed over still encrypted.
    if (first >= 128 && (second < 192 || second > 223)) onMedia(packet);
  });
  const check = () => {
    const request = new Message(methods.BINDING, classes.REQUEST);
    request.setAttribute("USERNAME", `${iceParameters.usernameFragment}:crowd`);
    request.setAttribute("PRIORITY", 1);
    request.setAttribute("USE-CANDIDATE", null);
    request.addMessageIntegrity(Buffer.from(iceParameters.password)).addFingerprint();
    void send(request.bytes);
  };
  check();
  const checks = setInterval(check, 2000);
  await once(socket, "message");

  // Listens before the handshake starts, so that the event can't be missed.
  const connected = new Promise<void>((done) => client.onConnect.once(done));
  await client.connect();
  await connected;
  const keys = client.extractSessionKeys(keyLength(profile), saltLength(profile));
  const session = new SrtpSession({
    profile,
    keys: {
      localMasterKey: keys.localKey,
      localMasterSalt: keys.localSalt,
      remoteMasterKey: keys.remoteKey,
      remoteMasterSalt: keys.remoteSalt,
    },
  });
  const sendMedia = (header: RtpHeader, payload: Buffer) => void send(session.encrypt(payload, header));
  const close = () => {
    // A check after the socket has closed would throw.
    clearInterval(checks);
    socket.close();
  };
  return { client, send, sendMedia, close };
}
