/*
 * Pins down how `embedAddress` turns a pasted link into a frame address. Query parameters such as
 * `t` and `rel` survive while `v` and `si` go, and a lookalike host, malformed id, script address
 * or missing video gives null.
 */
import { expect, it } from "vitest";
import { embedAddress } from "./video-link.ts";

it.each([
  ["https://www.youtube.com/watch?v=dQw4w9WgXcQ&t=42", "https://www.youtube.com/embed/dQw4w9WgXcQ?t=42&playsinline=1"],
  ["https://youtu.be/dQw4w9WgXcQ?si=abc", "https://www.youtube.com/embed/dQw4w9WgXcQ?playsinline=1"],
  [
    "https://www.youtube-nocookie.com/embed/dQw4w9WgXcQ?rel=0",
    "https://www.youtube-nocookie.com/embed/dQw4w9WgXcQ?rel=0&playsinline=1",
  ],
  ["https://youtube.com.example.com/watch?v=dQw4w9WgXcQ", null],
  ["https://www.youtube.com/watch?v=%22%3E%3Cscript%3E", null],
  ["javascript:alert(1)//youtu.be/dQw4w9WgXcQ", null],
  ["https://www.youtube.com/", null],
])("frames %s at %s", (link, address) => {
  expect(embedAddress(link)).toBe(address);
});
