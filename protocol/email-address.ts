import * as v from "valibot";

const pattern =
  /^[\w!#$%&'*+/=?^`{|}~-]+(?:\.[\w!#$%&'*+/=?^`{|}~-]+)*@(?:[a-z\d](?:[a-z\d-]*[a-z\d])?\.)+[a-z](?:[a-z\d-]*[a-z\d])$/i;

/** Whether mails reach it. Longer ones aren't addresses. */
export const isAddress = (text: string) => text.length <= 254 && pattern.test(text);

/** An address as it is written into a form. */
export const emailAddress = v.pipe(
  v.string(),
  v.trim(),
  v.maxLength(254, "Enter a full email address"),
  v.toLowerCase(),
  v.check(isAddress, "Enter a full email address"),
);

/**
 * What may be addresses in a text such as `"Lee, Ann" <ann@x.io>; bob@x.io`: whole words, right or wrong, without
 * people's names.
 */
export const addressesIn = (text: string) =>
  text
    .replace(/"[^"<>@]*"(?=\s*<)/g, "")
    .split(/[,;:>，；、\r\n]+/)
    .flatMap((piece) => {
      const words = piece.split(/[\s<]+/).flatMap((word) => bare(word) || []);
      const addresses = words.filter((word) => word.includes("@"));
      return piece.includes("<") && addresses.length ? addresses : words;
    });

const bare = (word: string) => word.replace(/^["'`(]+|(?<!["'`).])["'`).]+$/g, "");
