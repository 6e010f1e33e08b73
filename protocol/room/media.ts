/*
 * Checks what pages say about codecs, encryption and data streams before it is used or passed on.
 * Small schemas for texts, numbers and lists come first, and the four exported ones are built from
 * them, so loosening a small one loosens each that uses it. Keys that a `v.object` doesn't list
 * are dropped, not refused.
 */
import * as v from "valibot";
import { between, count, shortList } from "../texts.ts";

/**
 * The media library's own records, as pages send them. Other pages write them into descriptions that a browser parses,
 * so nothing unknown or nested and no line ends may pass.
 */
const text = v.pipe(v.string(), v.maxLength(300), v.regex(/^[ -~]*$/, "Media parameters are plain text"));
const word = v.pipe(text, v.regex(/^[!-~]*$/, "Media parameters have no spaces here"));
/**
 * The largest unsigned number of 32 bits, 4294967295.
 */
const most = 0xffffffff;
const whole = count(most);
const payloadType = count(127);
/**
 * Names need at least one character and take only letters, digits, "_", "." and "-":
 * "profile-level-id" passes, "a;b" doesn't. A value that is an object, a list or a boolean is
 * refused.
 */
const codecParameters = v.pipe(
  v.record(
    v.pipe(word, v.regex(/^[\w.-]+$/)),
    v.pipe(v.unknown(), v.union([between(-most, most), text], "Codec parameters are texts and numbers")),
  ),
  v.maxEntries(50),
);
const list = <Item extends v.GenericSchema>(item: Item) => shortList(item, 100);

/**
 * Plain entries, not a schema, so that both users can spread them and add their own payload type:
 * required in `rtpParameters`, optional in `rtpCapabilities`.
 */
const codec = {
  mimeType: word,
  clockRate: whole,
  channels: v.optional(whole),
  parameters: v.optional(codecParameters),
  rtcpFeedback: v.optional(list(v.object({ type: text, parameter: v.optional(text) }))),
};

/**
 * `encodings` may be missing, but if it is there it needs one to four entries, so an empty list is
 * refused.
 */
export const rtpParameters = v.object({
  mid: v.optional(word),
  msid: v.optional(text),
  codecs: v.pipe(list(v.object({ ...codec, payloadType })), v.minLength(1, "No codec")),
  headerExtensions: v.optional(
    list(
      v.object({
        uri: word,
        id: v.pipe(whole, v.minValue(1), v.maxValue(255)),
        encrypt: v.optional(v.boolean()),
        parameters: v.optional(codecParameters),
      }),
    ),
  ),
  encodings: v.optional(
    v.pipe(
      v.array(
        v.object({
          ssrc: v.optional(whole),
          rid: v.optional(word),
          codecPayloadType: v.optional(payloadType),
          rtx: v.optional(v.object({ ssrc: whole })),
          dtx: v.optional(v.boolean()),
          scalabilityMode: v.optional(word),
          scaleResolutionDownBy: v.optional(between(1, 1000)),
          maxBitrate: v.optional(whole),
        }),
      ),
      v.minLength(1),
      v.maxLength(4),
    ),
  ),
  rtcp: v.optional(
    v.object({ cname: v.optional(word), reducedSize: v.optional(v.boolean()), mux: v.optional(v.boolean()) }),
  ),
});

const kind = v.optional(v.picklist(["audio", "video"]));
export const rtpCapabilities = v.object({
  codecs: v.optional(list(v.object({ ...codec, kind, preferredPayloadType: v.optional(payloadType) }))),
  headerExtensions: v.optional(
    list(
      v.object({
        kind,
        uri: word,
        preferredId: whole,
        preferredEncrypt: v.optional(v.boolean()),
        direction: v.optional(v.picklist(["sendrecv", "sendonly", "recvonly", "inactive"])),
      }),
    ),
  ),
});

export const dtlsParameters = v.object({
  role: v.optional(v.picklist(["auto", "client", "server"])),
  fingerprints: list(v.object({ algorithm: word, value: word })),
});

/**
 * Stream ids end at 65534, as WebRTC's data channels can't use 65535.
 */
export const sctpStreamParameters = v.object({
  streamId: v.optional(v.pipe(whole, v.maxValue(65_534))),
  ordered: v.optional(v.boolean()),
  maxPacketLifeTime: v.optional(whole),
  maxRetransmits: v.optional(whole),
});
