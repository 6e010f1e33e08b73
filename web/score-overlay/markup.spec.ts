/*
 * Checks that `text` keeps plain formatting, drops attributes and scripts with their content, and
 * turns null and objects into nothing.
 */
import { expect, it } from "vitest";
import { text } from "./markup.ts";

it.each([
  ["c <b>Lee</b> b <span onclick='x()'>Ann</span>", "c <b>Lee</b> b <span>Ann</span>"],
  ["<img src=x onerror=alert(1)>Ann<script>x</script>", "Ann"],
  ["<style>*{display:none}</style>O'Neill & Co", "O'Neill &amp; Co"],
  [0, "0"],
  [null, ""],
  [{}, ""],
])("shows %o of a service as harmless text", (value, shown) => {
  expect(text(value)).toBe(shown);
});
