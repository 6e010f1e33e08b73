/**
 * Shows a document in a window of its own and prints it from there. False when the browser keeps windows from opening.
 */
export function printDocument(html: string) {
  const page = window.open("", "_blank", "width=900,height=1000");
  if (!page) return false;
  page.document.open();
  page.document.write(html);
  page.document.close();
  page.focus();
  page.addEventListener("afterprint", () => page.close());
  void page.document.fonts.ready.then(() => page.print()); // otherwise it prints in another font
  return true;
}
