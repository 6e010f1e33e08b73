import { argon2, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import { atMost } from "../brakes/at-most.ts";

/** Each hash fills one of the process's four threads for a while, which files need, too. */
const inTurn = atMost(2);

const options = { parallelism: 1, tagLength: 32, memory: 19_456, passes: 2 };
const derive = (password: string, nonce: Buffer, network: string) =>
  inTurn(network, () => promisify(argon2)("argon2id", { message: password, nonce, ...options }));

export const saltLength = 16;

/** Makes the salt and the hash that are stored. People of one `network` take turns. */
export const hashPassword = async (password: string, salt: Uint8Array, network: string) =>
  Buffer.concat([salt, await derive(password, Buffer.from(salt), network)]);

export const passwordMatches = async (password: string, stored: Uint8Array, network: string) =>
  timingSafeEqual(await hashPassword(password, stored.subarray(0, saltLength), network), stored);
