/*
 * Runs the real service and spreadsheet library, and catches the finished file where the browser
 * would get its address.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { ExportService } from "./export-service.ts";

it("writes a workbook that reads back, text that looks like a formula included", async () => {
  const service = TestBed.inject(ExportService);
  let file = new Blob();
  vi.spyOn(URL, "createObjectURL").mockImplementation((made) => {
    file = made as Blob;
    return "#";
  });
  const rows = service.setData([{ questionText: "=HYPERLINK(1)", optionA: "Ja", time: 20 }]);
  // This sheet name makes the headers come from the question columns, so the empty list of headers
  // is not used.
  await service.generateExcel(rows ?? [], "questionbank", []);

  const { Workbook } = await service.loadSpreadsheetLibrary();
  const workbook = new Workbook();
  await workbook.xlsx.load(await file.arrayBuffer());
  const sheet = workbook.getWorksheet("questionbank");
  expect(sheet?.getCell("A1").value).toBe("Question");
  expect(sheet?.getCell("O1").value).toBe("Time");
  // A formula would read back as an object; a plain string shows that the cell holds text.
  expect(sheet?.getCell("A2").value).toBe("=HYPERLINK(1)");
  expect(sheet?.getCell("O2").value).toBe(20);
});

it("makes no rows of no questions", () => {
  expect(TestBed.inject(ExportService).setData([])).toBeUndefined();
});
