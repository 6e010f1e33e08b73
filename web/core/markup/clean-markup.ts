/*
 * Reduces foreign markup to a list of tags, attributes and style properties, then drops pictures
 * from other origins and makes links to other origins open in a new tab. The pipe does this for
 * templates, with the platform's address from the app's state.
 */
import { inject, Pipe, type PipeTransform } from "@angular/core";
import { DomSanitizer, type SafeHtml } from "@angular/platform-browser";
import DOMPurify from "dompurify";
import { AppState } from "../app-state.ts";

const tags =
  "a b blockquote br caption center code col colgroup div em font h1 h2 h3 h4 h5 h6 hr i img li ol p pre s small span strong sub sup table tbody td tfoot th thead tr u ul";
const attributes =
  "align alt bgcolor border cellpadding cellspacing color colspan height href rowspan size src start style title valign width";
/**
 * It must match the whole name: `margin-left` stays, while `position` and `inset` go.
 */
const styleProperty =
  /^(background-color|border(-.*)?|color|display|font(-.*)?|height|letter-spacing|line-height|list-style-type|margin(-.*)?|max-width|padding(-.*)?|text-(align|decoration|transform)(-.*)?|vertical-align|white-space|width)$/;

/** Markup with only these tags, attributes and parts of styles, none of which loads anything. */
export function reduced(markup: string, allowed: { tags: string; attributes: string; style: RegExp }) {
  const place = document.implementation.createHTMLDocument().body; // a document that loads nothing
  place.innerHTML = DOMPurify.sanitize(markup, {
    ALLOWED_TAGS: allowed.tags.split(" "),
    ALLOWED_ATTR: allowed.attributes.split(" "),
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  });
  // The names are copied first, as removing one shifts the live list and the next would be
  // skipped. Values are read as the browser has parsed them, so an escaped `u\72l(` is already
  // `url(` here.
  for (const element of place.querySelectorAll<HTMLElement>("[style]"))
    for (const property of [...element.style])
      if (!allowed.style.test(property) || /url|image/i.test(element.style.getPropertyValue(property)))
        element.style.removeProperty(property);
  return place;
}

/**
 * Formatted text that others wrote, made harmless: it runs nothing, loads only pictures of the platform, and stays
 * within its place on the page.
 */
export function cleanMarkup(markup: string, platform = location.origin) {
  // `new URL` throws if the platform's address isn't absolute.
  const allowed = [location.origin, new URL(platform).origin];
  const place = reduced(markup, { tags, attributes, style: styleProperty });
  for (const picture of place.querySelectorAll("img")) {
    const source = picture.getAttribute("src") ?? "";
    // A relative address such as "/logo.png" resolves to this page's origin and stays. One that
    // can't be parsed gives null, matches neither origin, and its picture goes.
    const address = URL.parse(source, location.origin);
    if (!source.startsWith("data:image/") && !allowed.includes(address?.origin ?? "")) picture.remove();
  }
  for (const link of place.querySelectorAll("a"))
    if (URL.parse(link.getAttribute("href") ?? "", location.origin)?.origin !== location.origin) {
      // `target` and `rel` aren't among the allowed attributes, so they have to be set after the
      // reduction. A `mailto:` link gets them too, as its origin is never the page's.
      link.target = "_blank";
      link.rel = "noopener noreferrer";
    }
  return place.innerHTML;
}

/** `[innerHTML]="text | cleanMarkup"` */
@Pipe({ name: "cleanMarkup" })
export class CleanMarkup implements PipeTransform {
  readonly #sanitizer = inject(DomSanitizer);
  readonly #appState = inject(AppState);

  transform(markup: string | null | undefined): SafeHtml {
    // Angular's own sanitizer would strip the inline styles kept above. With it bypassed, whatever
    // `cleanMarkup` returns reaches the page unchanged.
    return this.#sanitizer.bypassSecurityTrustHtml(cleanMarkup(markup ?? "", this.#appState.RestUrl));
  }
}
