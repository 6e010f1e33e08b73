/**
 * Gives types to two font packages: one converts a font's format, the other cuts it down to given
 * characters.
 */
declare module "fontverter" {
  export function convert(font: Uint8Array, format: "truetype" | "woff2"): Promise<Buffer>;
}
declare module "subset-font" {
  export default function subsetFont(
    font: Uint8Array,
    text: string,
    options: { targetFormat: "woff2"; noLayoutClosure: boolean; variationAxes: Record<string, number> },
  ): Promise<Buffer>;
}
