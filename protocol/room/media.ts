import * as v from "valibot";

/** The media library's own records, as far as the back end reads what a page sends. Their types hold at both ends. */
const text = v.pipe(v.string(), v.maxLength(300));

export const rtpParameters = v.looseObject({
  mid: v.optional(text),
  codecs: v.pipe(
    v.array(v.looseObject({ mimeType: text, payloadType: v.number(), clockRate: v.number() })),
    v.minLength(1, "No codec"),
  ),
  headerExtensions: v.optional(v.array(v.looseObject({ uri: text, id: v.number() }))),
  encodings: v.optional(
    v.pipe(
      v.array(v.looseObject({ ssrc: v.optional(v.number()), rid: v.optional(text) })),
      v.minLength(1),
      v.maxLength(4),
    ),
  ),
  rtcp: v.optional(v.looseObject({ cname: v.optional(text) })),
});

export const rtpCapabilities = v.looseObject({ codecs: v.optional(v.array(v.looseObject({ mimeType: text }))) });

export const dtlsParameters = v.looseObject({ fingerprints: v.array(v.object({ algorithm: text, value: text })) });

export const sctpStreamParameters = v.looseObject({
  streamId: v.optional(v.number()),
  ordered: v.optional(v.boolean()),
  maxPacketLifeTime: v.optional(v.number()),
  maxRetransmits: v.optional(v.number()),
});
