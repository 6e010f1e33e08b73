/*
 * Tests sharing through the real DocumentActions and the webinar's list, in a room made by the
 * fixture and with three remote calls replaced by spies. sortFiles is tested by itself from a
 * table. The other tests make one step fail, by a rejected spy or a refusing socket answer, or
 * apply a snapshot, and then check what the list holds.
 */
import { TestBed } from "@angular/core/testing";
import { beforeEach, expect, it, vi } from "vitest";
import { RoomTopics } from "../../room/client/room-topics.ts";
import { refusal, roomWith } from "../../room/room-fixture.ts";
import { WebinarService } from "../webinar-service.ts";
import { DocumentActions } from "./document-actions.ts";
import { DocumentRemote } from "./document-remote.ts";
import { sortFiles, texts } from "./document-rules.ts";

/**
 * Overrides the size, so that a file of 21 MB needs only three bytes of content.
 */
const file = (name: string, size = 3) => Object.defineProperty(new File(["abc"], name), "size", { value: size });

// Each row gives the name, chosen files, places taken, number accepted and the two error texts.
// With 3 of 5 places taken, three files leave one out; 21 << 20 is 22,020,096 bytes, above the
// limit of 20,971,520.
it.each([
  ["as many as have a place", [file("1.pdf"), file("2.pdf"), file("3.pdf")], 3, 2, "", "Only 2 more can be added."],
  ["none when all places are taken", [file("1.pdf")], 5, 0, "", texts.full],
  ["no other types, whatever their order", [file("App"), file("Slides.PPT"), file("a.exe")], 0, 1, texts.type, ""],
  [
    "none that is empty or too large",
    [file("0.pdf", 0), file("21.pdf", 21 << 20)],
    0,
    0,
    "Larger than 20 MB: 21.pdf Empty: 0.pdf",
    "",
  ],
])("takes %s", (_case, chosen, taken, count, mutiDocsTypeError, mutiDocsMaxCountError) => {
  const { accepted, ...errors } = sortFiles(chosen, taken);
  expect({ count: accepted.length, ...errors }).toEqual({ count, mutiDocsTypeError, mutiDocsMaxCountError });
});

let fixture: ReturnType<typeof roomWith>;
let webinar: WebinarService;
let actions: DocumentActions;

beforeEach(() => {
  fixture = roomWith("Ana");
  // Without a user, makePublicDoc stops at the request to sign in and calls no remote.
  fixture.room.appState.CurrentUser = { id: 1 } as never;
  webinar = TestBed.inject(WebinarService);
  actions = TestBed.inject(DocumentActions);
  const remote = TestBed.inject(DocumentRemote);
  vi.spyOn(remote, "createWebinarDocs").mockResolvedValue(77);
  vi.spyOn(remote, "postWebinarDocFile").mockResolvedValue();
  vi.spyOn(remote, "deleteWebinarDocByDocsId").mockResolvedValue();
});

/**
 * Reads the first entry anew on each call, because every try replaces it and an old reference
 * would carry the old id.
 */
const shareOne = async () => {
  const [mine] = webinar._webinarDocData;
  if (mine) await actions.makePublicDoc(mine);
};
/**
 * selectDocFile only spreads its argument, so an array can stand in for a FileList.
 */
const choose = (...files: File[]) => actions.selectDocFile(files as unknown as FileList);

it("shares a document when its file is there, and keeps it mine when that fails", async () => {
  choose(file("Slides.pdf"));
  // Only the first upload is refused. The entry still takes id 77, so the second try deletes that
  // record and uploads again.
  vi.spyOn(TestBed.inject(DocumentRemote), "postWebinarDocFile").mockRejectedValueOnce(refusal);
  await shareOne();
  // Now the upload works but the room refuses, so the document must not be marked public.
  fixture.socket.answers.updateMakePublicDoc = refusal;
  await shareOne();
  expect(TestBed.inject(DocumentRemote).deleteWebinarDocByDocsId).toHaveBeenCalledOnce(); // what the first try made
  expect(webinar._webinarDocData).toMatchObject([{ id: 77, ispublic: false }]);
  delete fixture.socket.answers.updateMakePublicDoc;
  await shareOne();
  expect(webinar._webinarDocData).toMatchObject([{ id: 77, ispublic: true }]);
});

it("gives the place of a document free whose upload broke off, when that is removed", async () => {
  choose(file("Slides.pdf"), file("Draft.pdf"));
  const remote = TestBed.inject(DocumentRemote);
  vi.spyOn(remote, "postWebinarDocFile").mockRejectedValueOnce(refusal);
  await shareOne();
  const drop = vi.spyOn(remote, "deleteWebinarDocByDocsId").mockRejectedValueOnce(refusal);
  // The first round's deletion is refused and both stay. The second succeeds and removes Slides.
  // Draft still has an id below 0, so the third needs no request, which makes two calls in all.
  for (const left of [["Slides.pdf", "Draft.pdf"], ["Draft.pdf"], []]) {
    const [first] = webinar._webinarDocData;
    if (first) await actions.removeDoc(first);
    expect(webinar._webinarDocData.map(({ name }) => name)).toEqual(left);
  }
  expect(drop).toHaveBeenCalledTimes(2);
});

it("keeps the file of a document that the others still have in their lists", async () => {
  choose(file("Slides.pdf"));
  await shareOne();
  const [shared] = webinar._webinarDocData;
  // The room is told before the file is deleted, so its refusal has to stop the withdrawal there.
  fixture.socket.answers.updateMakePublicDoc = refusal;
  if (shared) await actions.withdraw(shared);
  expect(TestBed.inject(DocumentRemote).deleteWebinarDocByDocsId).not.toHaveBeenCalled();
  expect(webinar._webinarDocData).toMatchObject([{ id: 77, ispublic: true }]);
});

it("keeps over a lost connection what was added here, and learns what others did meanwhile", async () => {
  choose(file("Mine.pdf"), file("Draft.pdf"));
  await shareOne();
  // The snapshot lacks 77, so Mine becomes private again but keeps its entry.
  TestBed.inject(RoomTopics).applySnapshot({ WebinarDocData: [{ id: 5, name: "Other.pdf" }] });
  expect(webinar._webinarDocData).toMatchObject([
    { name: "Mine.pdf", ispublic: false },
    { name: "Draft.pdf", ispublic: false },
    { name: "Other.pdf", ispublic: true },
  ]);
});
