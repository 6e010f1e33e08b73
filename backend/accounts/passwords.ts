import { argon2, randomBytes, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import { atMost } from "../at-most.ts";

/** Each hash fills one of the process's four threads for a while, and files are read by the same ones. */
const inTurn = atMost(2);

const options = { parallelism: 1, tagLength: 32, memory: 19_456, passes: 2 };
const derive = (password: string, nonce: Buffer, address: string) =>
  inTurn(address, () => promisify(argon2)("argon2id", { message: password, nonce, ...options }));

/** The salt and the hash, ready to store. Who asks from the same `address` shares one turn. */
export async function hashPassword(password: string, address: string) {
  const salt = randomBytes(16);
  return Buffer.concat([salt, await derive(password, salt, address)]);
}

export async function passwordMatches(password: string, stored: Uint8Array, address: string) {
  return timingSafeEqual(await derive(password, Buffer.from(stored.subarray(0, 16)), address), stored.subarray(16));
}
