/** Line drawings on a grid of 24. "FILL" stands for the icon's colour. */
export const pdfIconShapes = {
  people:
    '<circle cx="9" cy="8" r="3.5"/><path d="M2.5 20c0-4 2.8-6.5 6.5-6.5s6.5 2.5 6.5 6.5"/><path d="M15.5 4.8a3.2 3.2 0 0 1 0 6.2M18 13.9c2.2.8 3.5 2.7 3.5 5.6"/>',
  person: '<circle cx="12" cy="8" r="4"/><path d="M4.5 20.5c0-4.3 3.3-7 7.5-7s7.5 2.7 7.5 7"/>',
  document: '<path d="M6 2.5h8.5L19 7v14.5H6z"/><path d="M14.5 2.5V7H19M9 11.5h7M9 14.5h7M9 17.5h4"/>',
  layers: '<path d="M12 3l9 5-9 5-9-5z"/><path d="M3 12.5l9 5 9-5M3 17l9 5 9-5"/>',
  code: '<path d="M8.5 6.5L3 12l5.5 5.5M15.5 6.5L21 12l-5.5 5.5"/>',
  checklist: '<path d="M3.5 6.5l1.5 1.5 3-3M3.5 13l1.5 1.5 3-3M3.5 19.5L5 21l3-3M11.5 7h9M11.5 13.5h9M11.5 20h9"/>',
  gavel:
    '<g transform="rotate(-40 12 12)"><rect x="8" y="3" width="8" height="6" rx="1"/><path d="M12 9v10"/></g><path d="M4 21.5h9"/>',
  warning: '<path d="M12 3.5L22 20.5H2z"/><path d="M12 10v5"/><circle cx="12" cy="17.7" r="0.6" fill="FILL"/>',
  calendar: '<rect x="3.5" y="5" width="17" height="16" rx="2"/><path d="M3.5 10h17M8 2.5V7M16 2.5V7"/>',
  clock: '<circle cx="12" cy="12" r="9"/><path d="M12 6.5V12l4.5 2.6"/>',
  tag: '<path d="M3 3h8.5L21 12.5 12.5 21 3 11.5z"/><circle cx="7.5" cy="7.5" r="0.8" fill="FILL"/>',
  check: '<path d="M4.5 12.5l5 5 10-11"/>',
};
/**
 * Taken from the keys of the shapes, so a new drawing is a valid name at once and a misspelled one
 * doesn't compile.
 */
export type PdfIcon = keyof typeof pdfIconShapes;

/**
 * The size stands in the SVG and again beside it, where pdfmake reads it to lay out the page.
 * There is no viewBox, so the content must already be drawn in units of the final size.
 */
const picture = (size: number, content: string) => ({
  svg: `<svg xmlns="http://www.w3.org/2000/svg" width="${String(size)}" height="${String(size)}">${content}</svg>`,
  width: size,
  height: size,
});

/**
 * The shape is scaled first and then moved, so the offset counts in units of the picture, not of
 * the grid. At size 12 the scale is 0.5, which makes the stroke 0.9 wide. Only the first "FILL" is
 * replaced, so a shape may hold just one.
 */
const drawing = (icon: PdfIcon, colour: string, scale: number, offset = 0) =>
  `<g transform="translate(${String(offset)} ${String(offset)}) scale(${String(scale)})" fill="none" stroke="${colour}" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round">${pdfIconShapes[icon].replace("FILL", colour)}</g>`;

/**
 * Fills the whole square: at size 26 the centre is at 13, 13 and the radius is 13. It must come
 * before what is drawn on it, as later SVG elements cover earlier ones.
 */
const disc = (colour: string, size: number) =>
  `<circle cx="${String(size / 2)}" cy="${String(size / 2)}" r="${String(size / 2)}" fill="${colour}"/>`;

export const pdfIconSvg = (icon: PdfIcon, colour: string, size = 12) => picture(size, drawing(icon, colour, size / 24));

/** An icon in white on a disc. */
export const pdfRoundIconSvg = (icon: PdfIcon, colour: string, size = 26) =>
  picture(size, disc(colour, size) + drawing(icon, "#FFFFFF", (0.58 * size) / 24, (size - 0.58 * size) / 2));

/** A number on a disc. */
export const pdfDotIconSvg = (text: string, colour: string, size = 22) =>
  picture(
    size,
    `${disc(colour, size)}<text x="${String(size / 2)}" y="${String(0.66 * size)}" font-size="${String(0.5 * size)}" font-weight="bold" font-family="Roboto" text-anchor="middle" fill="#FFFFFF">${text}</text>`,
  );
