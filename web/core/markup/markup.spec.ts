/*
 * Checks two ways of handling markup: the simple one for toasts, which shows what it doesn't know
 * as text, and the cleaning of formatted text, which removes it. Both are judged in the browser's
 * own DOM.
 */
import { expect, it } from "vitest";
import { cleanMarkup } from "./clean-markup.ts";
import { escapeMarkup, simpleMarkup } from "../toasts/markup.ts";

// Each row has the markup and the text a reader should see. A tag with a handler, such as
// `<b/onclick="x">`, has to appear literally.
it.each([
  ["<script>x</script>", "<script>x</script>"],
  [escapeMarkup("<b>&amp;'"), "<b>&amp;'"],
  ['<span style="background:url(//x)" onclick="x">Hi</span>', "Hi"],
  ['<b/onclick="x">Hi', '<b/onclick="x">Hi'],
  ['<b title="<img src=x>">Hi', '<b title="<img src=x>">Hi'],
  ["1 < 2", "1 < 2"],
])("simple markup makes nothing but simple tags of %s", (markup, text) => {
  const element = document.createElement("div");
  element.innerHTML = simpleMarkup(markup);
  expect(element.textContent).toBe(text);
  // No element may carry any attribute, whichever tags were made.
  expect([...element.querySelectorAll("*")].flatMap((part) => [...part.attributes])).toEqual([]);
});

// The last column is the expected result; null means that the markup comes out unchanged.
it.each([
  ["a script", "<p>Hi<script>alert(1)</script></p>", "<p>Hi</p>"],
  ["a handler", '<img src="/logo.png" onerror="alert(1)">', '<img src="/logo.png">'],
  ["a script address", '<a href="javascript:alert(1)">x</a>', "<a>x</a>"],
  ["a picture that reports who reads", '<img src="https://spy.example/1.gif">Hi', "Hi"],
  [
    "a style that loads",
    '<p style="color: red; background: u\\72l(//spy.example/1.gif)">Hi</p>',
    '<p style="color: red; background-color: initial;">Hi</p>',
  ],
  ["a cover over the page", '<div style="position: fixed; inset: 0px">Hi</div>', '<div style="">Hi</div>'],
  ["a form", '<form action="//spy.example"><input>Hi</form>', "Hi"],
  ["formatting", '<table width="600"><tbody><tr><td align="center"><b>Hi</b></td></tr></tbody></table>', null],
])("cleaned markup of %s", (_, markup, cleaned) => {
  // Without a second argument, only this page's origin may serve pictures, so "/logo.png" stays.
  expect(cleanMarkup(markup)).toBe(cleaned ?? markup);
});

it("opens foreign links elsewhere", () => {
  expect(cleanMarkup('<a href="https://example.com">x</a>')).toContain('target="_blank" rel="noopener noreferrer"');
  expect(cleanMarkup('<a href="/home/7">x</a>')).toBe('<a href="/home/7">x</a>');
});
