import * as v from "valibot";

const pattern =
  /^[\w!#$%&'*+/=?^`{|}~-]+(?:\.[\w!#$%&'*+/=?^`{|}~-]+)*@(?:[a-z\d](?:[a-z\d-]*[a-z\d])?\.)+[a-z](?:[a-z\d-]*[a-z\d])$/i;

/** As mails reach it. Longer ones are none. */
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
 * What stands for addresses in a text such as `"Lee, Ann" <ann@x.io>; bob@x.io`: whole words, right or wrong, and no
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
