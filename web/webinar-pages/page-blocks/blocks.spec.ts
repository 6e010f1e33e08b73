/*
 * Checks the functions that blocks and registration forms build on, without drawing a page. The
 * first half covers what blocks show: video players, time left, table cells and cropped pictures.
 * The second half covers the rules for forms: the names under which answers are kept, which
 * answers are a problem, and which of them make up a person's name.
 */
import { expect, it } from "vitest";
import type { RegistrationFormField } from "../../../protocol/webinar/registration-page.ts";
import { answerNamesOf, answersProblem, personNameIn } from "../../../protocol/webinar/registration-rules.ts";
import type { Handle } from "../../core/boxes.ts";
import { playerAt, tableCells, timeLeft } from "./block-texts.ts";
import { coveringSize, inFrame, pictureIn } from "./picture-crop.ts";

// An empty second value means that the address has no player, as with an id of ten characters,
// another host or a path without a number.
it.each([
  ["https://youtu.be/dQw4w9WgXcQ?t=5", "www.youtube-nocookie.com/embed/dQw4w9WgXcQ?rel=0"],
  ["https://www.youtube.com/watch?feature=x&v=dQw4w9WgXcQ#a", "www.youtube-nocookie.com/embed/dQw4w9WgXcQ?rel=0"],
  ["https://www.youtube.com/watch?v=dQw4w9WgXc", ""],
  ["https://spy.example/watch?v=dQw4w9WgXcQ", ""],
  ["javascript:alert(1)//youtu.be/dQw4w9WgXcQ", ""],
  ["https://vimeo.com/76979871", "player.vimeo.com/video/76979871"],
  ["https://vimeo.com/76979871/8272103600?share=copy", "player.vimeo.com/video/76979871?h=8272103600"],
  ["https://player.vimeo.com/video/76979871?h=82f1", "player.vimeo.com/video/76979871?h=82f1"],
  ["https://vimeo.com/showcase/123/video/76979871", "player.vimeo.com/video/76979871"],
  ["https://vimeo.com/staff", ""],
])("finds the player for %s", (address, player) => {
  expect(playerAt(address)).toBe(player && `https://${player}`);
});

it("counts down to nothing, and not below", () => {
  // 90,061 seconds are 86,400 + 3,600 + 60 + 1, so one of each unit.
  expect(timeLeft(90_061_000, 0)).toEqual({ days: 1, hours: 1, minutes: 1, seconds: 1 });
  expect(timeLeft(0, 5000)).toEqual({ days: 0, hours: 0, minutes: 0, seconds: 0 });
});

it("gives a table the cells that it says", () => {
  // The third cell is beyond the two columns and is left out; the missing second row is filled
  // with empty texts.
  expect(tableCells({ rows: 2, cols: 2, cells: [["a", "b", "c"]] } as never)).toEqual([
    ["a", "b"],
    ["", ""],
  ]);
  // 20 rows are cut to the limit of 12.
  expect(tableCells({ rows: 20, cols: 0 } as never)).toHaveLength(12);
});

it("crops a picture as its host has placed it", () => {
  const position = { x: 0, y: 0, width: 100, height: 50 };
  const data = { refWidth: 100, refHeight: 100, imgScale: 2, imgPosX: 100 };
  // Scale 2 makes the picture 200 by 200. Positions are percentages of the room left over: 100% of
  // 100 - 200 is -100, and the default 50% of 50 - 200 is -75.
  expect(pictureIn({ data, position } as never)).toEqual({ width: 200, height: 200, left: -100, top: -75 });
  // The width decides: 900 × 580 / 1600 is 326.25, just enough to cover 326, whereas fitting the
  // height would leave the width short of 580.
  expect(coveringSize({ width: 1600, height: 900 }, { width: 580, height: 326 })).toEqual({
    refWidth: 580,
    refHeight: 326.25,
  });
  // A side moves in by 10 of 100 and hides that part of the picture, which is half as wide again.
  const wide = { data: { refWidth: 150, refHeight: 50 }, position } as never;
  const shownBy = (handle: Handle, frame: { width: number; height: number }) =>
    pictureIn({ data: inFrame(wide, handle, frame), position: { ...position, ...frame } } as never);
  // The picture starts centred at (100 - 150) / 2 = -25. Moving the right side in leaves that
  // offset alone.
  expect(shownBy("e", { width: 90, height: 50 })).toMatchObject({ width: 150, left: -25, top: 0 });
  // Moving the left side in by 10 takes the offset from -25 to -35, so the picture stays where it
  // was on the page.
  expect(shownBy("w", { width: 90, height: 50 })).toMatchObject({ width: 150, left: -35, top: 0 });
  // A corner scales the picture with its frame: twice the size gives 300 by 100, still centred at
  // -50.
  expect(shownBy("se", { width: 200, height: 100 })).toMatchObject({ width: 300, height: 100, left: -50 });
});

it("gives each question an answer of its own, in every language", () => {
  const field = (label: string, type = "text") => ({ label, type, required: true }) as RegistrationFormField;
  const fields = [
    field("Role"),
    field("Role"),
    field("नाम"),
    field("भूमिका"),
    field("Work email"),
    field("E-mail", "email"),
    field("Can we email you?", "radio"),
  ];
  // A repeated label gets a number. The name "email" goes to one field only, here "Work email", so
  // "E-mail" keeps its label, as does the radio question.
  expect(answerNamesOf(fields)).toEqual([
    ...["Role", "Role (2)", "नाम", "भूमिका", "email", "E-mail", "Can we email you?"],
  ]);
  // The second Role is required but empty, and the message has to name it.
  expect(answersProblem(fields, { Role: "a", "Role (2)": "", नाम: "x", भूमिका: "y", email: "e" })).toContain("Role");
  // The system field gets the name "email" even though another email field comes before it.
  const marked = [field("Email", "email"), { ...field("Email Address", "email"), isSystem: true }] as never;
  expect(answerNamesOf(marked)).toEqual(["Email", "email"]);
});

it("takes a telephone number as people write it", () => {
  const fields = [{ label: "Mobile", type: "number", required: true }] as never;
  expect(answersProblem(fields, { Mobile: "+49 (0176) 1234-5678" })).toBeNull();
  expect(answersProblem(fields, { Mobile: "ask me later" })).toContain("Mobile");
});

it.each([
  ["its words", { Company: "Acme", "Full Name": "Nora Lind" }, {}, "Nora Lind"],
  ["both parts, in whatever order", { "Last name": "Lind", "First name": "Nora" }, {}, "Nora Lind"],
  ["its first question, in another language", { Mail: "x", 名前: "葵", 役割: "y" }, {}, "葵"],
  [
    "what its host has chosen",
    { Empresa: "Acme", Nombre: "Nora", Apellido: "Lind" },
    { Nombre: true, Apellido: true },
    "Nora Lind",
  ],
  ["nothing, where its host has chosen nothing", { "Company name": "Acme" }, { "Company name": false }, ""],
])("a form tells by %s how people are called", (_, answers, marks: Partial<Record<string, boolean>>, name) => {
  // Keys keep the order in which they are written, which matters where the first question or the
  // chosen parts make the name.
  const fields = Object.keys(answers).map((label) => {
    const type = label === "Mail" ? "email" : "text";
    // Without a mark this is undefined, which leaves the name to be found from the labels; false
    // is a choice of the host and rules the field out.
    return { label, type, required: true, isName: marks[label] };
  });
  expect(personNameIn(answers as never, fields as never)).toBe(name);
});
