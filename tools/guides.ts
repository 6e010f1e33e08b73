// Prints the questions and answers as guides to keep, in pages as wide as a phone: run it when their texts have changed.
import { chromium } from "@playwright/test";
import { escapeMarkup } from "../protocol/markup.ts";
import { findChromium } from "../app/programs.ts";
import { fontFace } from "./figtree.ts";
import { guides, questions } from "../web/public/texts/questions.ts";

const browser = await chromium.launch({ executablePath: findChromium() });
for (const { title, file, numbers } of Object.values(guides)) {
  const page = await browser.newPage();
  await page.setContent(documentOf(title, numbers));
  // Comes after setContent, which replaces the whole document and would drop a style added
  // earlier.
  await page.addStyleTag({ content: fontFace() });
  // Waits until the font has loaded, as the PDF could otherwise be printed in a fallback font.
  await page.evaluate("document.fonts.ready");
  const path = `assets/downloads/${file}`;
  await page.pdf({ path, width: "100mm", height: "178mm", tagged: true, outline: true });
}
// An open browser would keep this process from ending.
await browser.close();

/** Short guides have too few questions to number them. */
function documentOf(title: string, numbers: readonly number[]) {
  // Compares only the counts, so it relies on a guide's list naming no question twice.
  const isWhole = numbers.length === questions.length;
  const entries = numbers.map((number) => {
    // The numbers count from 1, so 1 reads questions[0]. A number without a question gives an
    // empty section, not an error.
    const [question = "", answer = ""] = questions[number - 1] ?? [];
    // In a shorter guide "12) How do I…" becomes "How do I…". The prefix goes before escaping, and
    // both texts are escaped, as they land in markup.
    return `<section><h2>${escapeMarkup(isWhole ? question : question.replace(/^\d+\) /, ""))}</h2><p>${escapeMarkup(answer)}</p></section>`;
  });
  return `<!doctype html>
    <html lang="en">
    <title>Vimo: ${escapeMarkup(title)}</title>
    <style>
      @page { margin: 10mm 8mm; }
      body { margin: 0; font: 14px/1.5 Figtree; color: #1a2733; }
      h1 { margin: 0 0 20px; font-size: 24px; line-height: 1.2; }
      h2 { margin: 0 0 4px; font-size: 15px; line-height: 1.35; }
      p { margin: 0 0 18px; white-space: pre-line; }
      section { break-inside: avoid; }
    </style>
    <h1>${escapeMarkup(title)}</h1>
    ${entries.join("")}`;
}
