/*
 * Answers the checks by which a browser tests whether an address can be reached. A request is read
 * attribute by attribute up to its signature, which must have been made with our password. The
 * answer is then built in the order that its lengths and checksums need: header, address,
 * signature, fingerprint.
 */
import { createHmac, timingSafeEqual } from "node:crypto";
import { crc32 } from "node:zlib";

export interface IceCredentials {
  usernameFragment: string;
  password: string;
}

/**
 * Stands in each STUN header, and also masks the address in the answer.
 */
const magicCookie = 0x2112a442;
const type = { bindingRequest: 0x0001, bindingResponse: 0x0101 };
const attribute = { username: 0x0006, messageIntegrity: 0x0008, xorMappedAddress: 0x0020, useCandidate: 0x0025 };

/** The answer to a connectivity check, or undefined when the sender doesn't know our password. */
export function answerStunCheck(
  message: Buffer,
  credentials: IceCredentials,
  from: { address: string; port: number },
): { answer: Buffer; nominated: boolean } | undefined {
  if (message.length < 20 || message.readUInt16BE(0) !== type.bindingRequest) return undefined;
  if (message.readUInt32BE(4) !== magicCookie) return undefined;

  let authenticated = false;
  let nominated = false;
  let username = "";
  // Ends at the signature, since nothing behind it is covered: a nomination that follows it
  // doesn't count.
  for (let at = 20; at + 4 <= message.length && !authenticated;) {
    const length = message.readUInt16BE(at + 2);
    const value = message.subarray(at + 4, at + 4 + length);
    // A subarray is cut off at the end of the message, so a shorter value means that the stated
    // length is wrong.
    if (value.length < length) return undefined;
    switch (message.readUInt16BE(at)) {
      case attribute.username:
        username = value.toString();
        break;
      case attribute.useCandidate:
        nominated = true;
        break;
      case attribute.messageIntegrity: {
        const expected = integrity(message.subarray(0, at), credentials.password);
        // The lengths are compared first because timingSafeEqual throws when they differ.
        if (value.length !== expected.length || !timingSafeEqual(value, expected)) return undefined;
        authenticated = true;
      }
    }
    // Values are padded to multiples of 4: one of 5 bytes takes 4 + 8 = 12 with its header.
    at += 4 + Math.ceil(length / 4) * 4;
  }
  // The name has the form "ours:theirs", so the part before the colon has to be our fragment.
  if (!authenticated || username.split(":")[0] !== credentials.usernameFragment) return undefined;

  const header = Buffer.alloc(20);
  header.writeUInt16BE(type.bindingResponse, 0);
  // Copies the cookie and the transaction's number, by which the browser finds the request that
  // this answers.
  message.copy(header, 4, 4, 20);
  const unsigned = Buffer.concat([header, mappedAddress(from)]);
  const signature = Buffer.from([0, attribute.messageIntegrity, 0, 20, ...integrity(unsigned, credentials.password)]);
  return { answer: withFingerprint(Buffer.concat([unsigned, signature])), nominated };
}

/**
 * Expects a dotted IPv4 address. The port is masked with the cookie's upper half: 5000 is 0x1388
 * and becomes 0x329a.
 */
function mappedAddress({ address, port }: { address: string; port: number }) {
  const value = Buffer.alloc(12);
  value.writeUInt16BE(attribute.xorMappedAddress, 0);
  value.writeUInt16BE(8, 2);
  value.writeUInt8(1, 5);
  value.writeUInt16BE(port ^ (magicCookie >>> 16), 6);
  const numeric = address.split(".").reduce((sum, part) => sum * 256 + Number(part), 0);
  // The operator ^ gives a signed number, and writeUInt32BE would throw on a negative one.
  value.writeUInt32BE((numeric ^ magicCookie) >>> 0, 8);
  return value;
}

/** The header's length counts the signature itself, but nothing behind it. */
function integrity(signed: Buffer, password: string) {
  const copy = Buffer.from(signed);
  // An answer of 32 bytes so far gets 32 - 20 + 24 = 36, in a copy, so that the caller's message
  // stays as it is.
  copy.writeUInt16BE(signed.length - 20 + 24, 2);
  return createHmac("sha1", password).update(copy).digest();
}

function withFingerprint(message: Buffer) {
  // The checksum covers the header, so the length has to include the fingerprint's 8 bytes
  // beforehand. This changes the given message in place.
  message.writeUInt16BE(message.length - 20 + 8, 2);
  const fingerprint = Buffer.from([0x80, 0x28, 0, 4, 0, 0, 0, 0]);
  fingerprint.writeUInt32BE((crc32(message) ^ 0x5354554e) >>> 0, 4);
  return Buffer.concat([message, fingerprint]);
}
