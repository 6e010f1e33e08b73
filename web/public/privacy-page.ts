/*
 * Renders the privacy policy as a public page. The policy's text comes as data from privacyPolicy,
 * which gets the operator's name and country from AppEnvironment and the site's name from the
 * app's base address. The template walks through the sections and their paragraphs and hands the
 * result to PublicPage, which adds the title and the column around it.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { AppEnvironment } from "../core/environment.ts";
import { getAppBaseUrl } from "../core/navigation/landing.ts";
import { PublicPage } from "./public-page.ts";
import { privacyPolicy } from "./texts/privacy.ts";

/**
 * Runs once, when the module loads. new URL throws if the base address is not absolute, and then
 * the page can't load. hostname leaves out the scheme and the port.
 */
const { hostname } = new URL(getAppBaseUrl());

/**
 * The loops track sections and paragraphs by identity. That holds because the list is built once
 * for each page object and not on each render.
 */
@Component({
  selector: "privacypolicy",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [PublicPage],
  template: `
    <public-page
      heading="Vimo Privacy Policy"
      summary="What Vimo knows of the people who use it, for how long, and who can read it."
    >
      @for (section of sections; track section) {
        <p role="heading" aria-level="2">
          <b>{{ section.heading }}</b>
        </p>
        @for (paragraph of section.paragraphs; track paragraph) {
          @if (isText(paragraph)) {
            <p>{{ paragraph }}</p>
          } @else {
            <p>
              <b>{{ paragraph[0] }}</b>: {{ paragraph[1] }}
            </p>
          }
        }
      }
    </public-page>
  `,
  styles: `
    p {
      margin-bottom: var(--vimo-space-3);
    }
    [role="heading"]:not(:first-child) {
      margin-top: var(--vimo-space-8);
    }
  `,
})
export class PrivacyPage {
  readonly sections = privacyPolicy({
    maker: AppEnvironment.maker,
    country: AppEnvironment.makerCountry,
    site: /[a-z]\./i.test(hostname) ? hostname : "this web site",
  });
  /**
   * Tells the two kinds of paragraph apart. The template takes paragraph[0] and paragraph[1] only
   * when this is false: on a plain string they would be its first two characters.
   */
  readonly isText = (paragraph: unknown) => typeof paragraph === "string";
}
