/*
 * Runs the server side of a DTLS handshake over a transport that the caller supplies, and encrypts
 * media with the keys that result. Incoming handshake packets are handed in, and outgoing ones
 * leave through the `send` callback. Until the handshake is done there are no SRTP sessions, so
 * packets to open give undefined and those to send are dropped. Callbacks start out empty and
 * should be set before the first packet is handed in.
 */
import { createCipheriv, createHash } from "node:crypto";
import type { DtlsFingerprint, DtlsParameters } from "mediasoup-client/types";
import {
  DtlsServer,
  keyLength,
  ProtectionProfileAeadAes128Gcm as aes128Gcm,
  ProtectionProfileAes128CmHmacSha1_80 as aes128Hmac,
  RTCDtlsTransport,
  saltLength,
  SrtcpSession,
  SrtpSession,
} from "werift";

/**
 * Made once when the module loads and shared by all channels, so the fingerprints announced by
 * `localDtlsParameters` match what each handshake presents.
 */
const certificate = RTCDtlsTransport.generateCertificate();
/**
 * Ways to encrypt, the best one first. Many streaming programs know only the second one. `sendRtp` knows only the first,
 * so pages that receive get no other.
 */
const profiles = { send: [aes128Gcm, aes128Hmac], recv: [aes128Gcm] };
const tagLength = 16;

export async function localDtlsParameters(): Promise<DtlsParameters> {
  const fingerprints = (await certificate).getFingerprints() as DtlsFingerprint[];
  return { role: "auto", fingerprints };
}

/** The DTLS handshake, and what it gives keys for: SRTP, SRTCP and the bytes of data channels. */
export class SecureChannel {
  onReady: () => void = () => {};
  onData: (data: Buffer) => void = () => {};
  /** Called if the handshake, or what follows it, went wrong. */
  onFailed: () => void = () => {};
  readonly #dtls: DtlsServer;
  readonly #send: (packet: Buffer) => void;
  /**
   * Both sessions are set together after the handshake and cleared when DTLS closes, and `ready`
   * depends on the first.
   */
  #srtp: SrtpSession | undefined;
  #srtcp: SrtcpSession | undefined;

  /** `direction` is the page's: whether it sends or receives. */
  static async create(direction: "send" | "recv", remote: DtlsParameters, send: (packet: Buffer) => void) {
    const { certPem, privateKey, signatureHash } = await certificate;
    return new SecureChannel(direction, remote, send, { cert: certPem, key: privateKey, signatureHash });
  }

  constructor(
    direction: "send" | "recv",
    remote: DtlsParameters,
    send: (packet: Buffer) => void,
    identity: Pick<ConstructorParameters<typeof DtlsServer>[0], "cert" | "key" | "signatureHash">,
  ) {
    this.#send = send;
    this.#dtls = new DtlsServer({
      ...identity,
      srtpProfiles: profiles[direction],
      extendedMasterSecret: true,
      certificateRequest: true,
      peerIdentityMode: "authenticated-single-peer",
      // The certificate's hash must equal one of the fingerprints that came with the page's
      // parameters, which ties the handshake to that page.
      verifyRemoteCertificate: (der) => remote.fingerprints.some((fingerprint) => matches(der, fingerprint)),
      transport: {
        type: "ice",
        address: { address: "127.0.0.1", family: "IPv4", port: 0 },
        closed: false,
        peerAuthenticated: true,
        // Replaced by the DTLS server with its own handler, which `receiveHandshake` then calls.
        onData: () => {},
        send: async (packet) => send(packet),
        close: async () => {},
      },
    });
    this.#dtls.onConnect.subscribe(() => this.#takeKeys());
    this.#dtls.onData.subscribe((data) => this.onData(data));
    this.#dtls.onClose.subscribe(() => (this.#srtp = this.#srtcp = undefined));
    this.#dtls.onError.subscribe((error) => {
      console.warn("media: handshake", error.message);
      this.onFailed();
    });
  }

  get ready() {
    return this.#srtp !== undefined;
  }

  receiveHandshake(packet: Buffer) {
    this.#dtls.transport.socket.onData(packet, ["127.0.0.1", 0]);
  }

  /** The packet in clear, or undefined if it is forged, repeated or malformed. */
  openRtp(packet: Buffer) {
    // Decryption throws on packets that fail its checks, and `attempt` turns this into undefined,
    // so one bad packet doesn't end the caller's loop.
    return attempt(() => this.#srtp?.decrypt(packet));
  }

  openRtcp(packet: Buffer) {
    return attempt(() => this.#srtcp?.decrypt(packet));
  }

  /** `rollover` counts how often the packet's sequence number has started anew. */
  sendRtp(header: Buffer, payload: Buffer, rollover: number) {
    if (!this.#srtp) return undefined;
    const { srtpSessionKey, srtpSessionSalt } = this.#srtp.localContext;
    // Two zero bytes, the SSRC in 2 to 5, the rollover in 6 to 9 and the sequence number in 10 and
    // 11, all mixed with the salt by XOR.
    const nonce = Buffer.alloc(12);
    header.copy(nonce, 2, 8, 12);
    nonce.writeUInt32BE(rollover >>> 0, 6);
    header.copy(nonce, 10, 2, 4);
    for (let i = 0; i < 12; i++) nonce[i] = (nonce[i] ?? 0) ^ (srtpSessionSalt[i] ?? 0);

    const cipher = createCipheriv("aes-128-gcm", srtpSessionKey, nonce);
    // The header stays readable but is covered by the tag, so it can't be changed on the way.
    cipher.setAAD(header);
    const encrypted = cipher.update(payload);
    // Gives no more bytes in this mode, but the tag is available only afterwards.
    cipher.final();
    const packet = Buffer.concat([header, encrypted, cipher.getAuthTag()], header.length + payload.length + tagLength);
    this.#send(packet);
    return packet;
  }

  sendRtcp(packet: Buffer) {
    if (this.#srtcp) this.#send(this.#srtcp.encrypt(packet));
  }

  async sendData(data: Buffer) {
    if (this.ready) await this.#dtls.send(data);
  }

  close() {
    // Silenced first, so that an error while closing doesn't reach the owner as a failure.
    this.onFailed = () => {};
    this.#dtls.close().catch(() => {});
  }

  #takeKeys() {
    const profile = this.#dtls.srtp.srtpProfile ?? aes128Gcm;
    const keys = this.#dtls.extractSessionKeys(keyLength(profile), saltLength(profile));
    const config = {
      profile,
      keys: {
        localMasterKey: keys.localKey,
        localMasterSalt: keys.localSalt,
        remoteMasterKey: keys.remoteKey,
        remoteMasterSalt: keys.remoteSalt,
      },
    };
    // Both sessions must exist before `onReady`, as its handler may send at once.
    this.#srtp = new SrtpSession(config);
    this.#srtcp = new SrtcpSession(config);
    this.onReady();
  }
}

function matches(der: Buffer, { algorithm, value }: DtlsFingerprint) {
  // Turns "sha-256" into the "sha256" that Node knows. An unknown algorithm throws, which ends as
  // no match.
  const digest = attempt(() => createHash(algorithm.replace("-", "")).update(der).digest("hex"));
  return digest !== undefined && digest === value.replaceAll(":", "").toLowerCase();
}

function attempt<T>(read: () => T): T | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
