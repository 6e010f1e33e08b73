/**
 * Gives a canvas's 2D context, and throws where there is none.
 */
export function canvasContext(canvas: OffscreenCanvas) {
  const context = canvas.getContext("2d");
  if (!context) throw new Error("No drawing surface");
  return context;
}
