import { expect, it } from "vitest";
import { readableName } from "./person-name.ts";

it.each([
  ["Invoice\u202efdp.exe", "Invoice fdp.exe"], // reads as "Invoiceexe.pdf"
  ["Ana\u2028Bo: Yes", "Ana Bo: Yes"],
  ["\u200b\u2800", ""],
  ["می\u200cخواهم \u200f(2).pdf", "می\u200cخواهم \u200f(2).pdf"],
  ["क्\u200dष 👩\u200d💻", "क्\u200dष 👩\u200d💻"], // the joiners are part of letters
])("%j reads as %j", (name, readable) => expect(readableName(name)).toBe(readable));
