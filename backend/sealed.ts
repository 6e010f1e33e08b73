import { createCipheriv, createDecipheriv, createHmac, hkdfSync, randomBytes } from "node:crypto";

const [ivLength, tagLength] = [12, 16];

/**
 * Seals secrets that the database alone must not give away. Each purpose has its own key, made from the data folder's
 * secret, so the whole folder opens them all.
 */
export class Seal {
  readonly #key: Buffer;

  constructor(secret: Uint8Array, purpose: string) {
    this.#key = Buffer.from(hkdfSync("sha256", secret, "", purpose, 32));
  }

  /** Encrypts a text. It only opens with the same owner, so nobody's secret works in another row. */
  close(text: string, owner: number) {
    const iv = randomBytes(ivLength);
    const cipher = createCipheriv("aes-256-gcm", this.#key, iv).setAAD(Buffer.from(String(owner)));
    const sealed = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
    return Buffer.concat([iv, cipher.getAuthTag(), sealed]);
  }

  open(sealed: Uint8Array, owner: number) {
    const [iv, tag] = [sealed.subarray(0, ivLength), sealed.subarray(ivLength, ivLength + tagLength)];
    const decipher = createDecipheriv("aes-256-gcm", this.#key, iv, { authTagLength: tagLength })
      .setAAD(Buffer.from(String(owner)))
      .setAuthTag(tag);
    return decipher.update(sealed.subarray(ivLength + tagLength), undefined, "utf8") + decipher.final("utf8");
  }

  /** Hashes what is only ever compared. */
  hash(text: string) {
    return createHmac("sha256", this.#key).update(text).digest();
  }
}
