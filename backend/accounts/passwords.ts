import { argon2, randomBytes, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import { atMost } from "../attempts.ts";

/** Each fills one of the process's four threads for a while, and files are read by the same ones. */
const inTurn = atMost(2);

const options = { parallelism: 1, tagLength: 32, memory: 19_456, passes: 2 };
const derive = (password: string, nonce: Buffer) =>
  inTurn(() => promisify(argon2)("argon2id", { message: password, nonce, ...options }));

/** The salt and the hash, ready to store. */
export async function hashPassword(password: string) {
  const salt = randomBytes(16);
  return Buffer.concat([salt, await derive(password, salt)]);
}

export async function passwordMatches(password: string, stored: Uint8Array) {
  return timingSafeEqual(await derive(password, Buffer.from(stored.subarray(0, 16))), stored.subarray(16));
}
