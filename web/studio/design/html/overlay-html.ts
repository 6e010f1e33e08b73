// HTML that a host writes or pastes. It is only laid out in a frame of `layout-frame.ts`, and only shown as a picture.
// Neither runs or loads anything, whatever is left in it.

const removed =
  "script, noscript, template, iframe, frame, frameset, object, embed, applet, link, meta, base, audio, video, source, track, portal, fencedframe, set, [attributeName$=href i]";
const removedAttributes = /^(on.*|srcset|imagesrcset|srcdoc|ping|action|formaction|is|nonce)$/i;
/** Names that XML accepts, as the document becomes a picture that way. */
const plainName = /^[a-z_][\w.-]*$/i;
const addresses = /^(href|src|xlink:href|background|poster)$/i;
const inside = /^\s*(#|data:image\/|data:font\/|data:application\/(font|x-font|vnd\.ms-fontobject))/i;

/** Whether an address lies within the document, so that nothing is loaded. */
export const isSafeResourceUrl = (address: string) => inside.test(address);

export const cleanOverlayCss = (css: string) =>
  css
    .replace(/@import\b[^;]*(;|$)/gi, "")
    .replace(/url\((?:\s*"([^"]*)"\s*\)|\s*'([^']*)'\s*\)|([^()]*)\))/gi, (whole, ...found: (string | undefined)[]) =>
      isSafeResourceUrl(found.slice(0, 3).find(Boolean) ?? "") ? whole : "none",
    );

export const parseOverlayHtml = (source: string) => new DOMParser().parseFromString(source, "text/html");

/** The document without what acts or loads. */
export function sanitizeOverlayHtml(source: string) {
  const page = parseOverlayHtml(source);
  for (const element of page.querySelectorAll(removed)) element.remove();
  const comments = page.createNodeIterator(page, NodeFilter.SHOW_COMMENT);
  while (comments.nextNode()) (comments.referenceNode as Comment).remove();
  for (const element of page.querySelectorAll("*")) {
    if (element.localName === "form" || !plainName.test(element.localName)) {
      element.replaceWith(...element.childNodes);
      continue;
    }
    for (const { name, value, namespaceURI } of [...element.attributes])
      if (
        removedAttributes.test(name) ||
        (addresses.test(name) && !isSafeResourceUrl(value)) ||
        !(namespaceURI || plainName.test(name))
      )
        element.removeAttribute(name);
      else if (name.toLowerCase() === "style") element.setAttribute(name, cleanOverlayCss(value));
    if (element.localName === "style") element.textContent = cleanOverlayCss(element.textContent);
  }
  return page;
}

/** Whether a source depends on the size of its window. A part of it alone would use its own size. */
export const seesWindow = (source: string) => /@media\b|\dv(w|h|min|max)\b/i.test(source);

/** Whether a source may move, so that it has to be examined. */
export const mayMove = (source: string) => /@(-webkit-)?keyframes\b|\b(-webkit-)?animation(-[\w-]+)?\s*:/i.test(source);
