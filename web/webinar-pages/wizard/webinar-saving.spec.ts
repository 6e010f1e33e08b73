/*
 * Runs the real wizard against mocked calls to the platform and looks at what it sends. A shared
 * helper loads one stored webinar, and each test that needs it then changes the draft, the page or
 * the answers and saves. The cases cover partial saves, conflicts with another window, presenters
 * who change meanwhile, and pictures that are still on their way. Others check that a draft
 * survives storing, that warnings appear at the right press, and that undo outlives an editor. The
 * order of steps in a test matters, as saves build on what earlier ones have stored.
 */
import { HttpErrorResponse } from "@angular/common/http";
import { TestBed } from "@angular/core/testing";
import { ActivatedRoute, convertToParamMap } from "@angular/router";
import { of } from "rxjs";
import { expect, it, vi } from "vitest";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { noBanner } from "../../../protocol/rest/event-calls.ts";
import type { PanelValues } from "../../core/look/field-panel.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { PageEditor } from "../page-builder/page-editor.ts";
import { dateTimeText } from "./event-texts.ts";
import { PaidWebinarCreateComponent } from "./paid-webinar-create.ts";
import { WebinarBanner } from "./webinar-banner.ts";
import { draftOf, newDraft, recordOf, type WebinarDraft } from "./webinar-draft.ts";
import { WebinarWizard } from "./webinar-wizard.ts";

/**
 * A day ahead, so that the webinar is still to come whenever the tests run.
 */
const startTime = Date.now() + 86_400_000;
/**
 * Has no documents, so the first save also has a registration page to send.
 */
const stored: EventRecord = {
  eventId: 7,
  layout: GroupLayout.Square,
  isWebinarMode: true,
  isPaid: true,
  eventName: "Winter stars",
  eventNumber: "PW7",
  eventPass: "stars",
  startTime,
  endTime: startTime + 3_600_000,
  presenterInviteList: "ada@example.com,bo@example.com",
};

/** The wizard with a stored webinar, and what it sends. */
async function openWizard() {
  // Without parameters in the address, the webinar comes from the explicit fetchEventDetails(7)
  // below.
  const query = of(convertToParamMap({}));
  const route = { paramMap: query, queryParamMap: query };
  TestBed.configureTestingModule({
    providers: [WebinarWizard, WebinarBanner, { provide: ActivatedRoute, useValue: route }],
  });
  const events = TestBed.inject(EventRemote);
  // The spies are set before the wizard is loaded, so these calls get their answers here and don't
  // reach a server.
  vi.spyOn(events, "getMyEventsById").mockResolvedValue(stored);
  const bannerName = vi.spyOn(events, "getImagePathByEventId").mockResolvedValue(noBanner);
  const remote = TestBed.inject(WebinarRemote);
  vi.spyOn(remote, "getPeopleCounts").mockResolvedValue({ registered: 0, answered: 0 });
  const save = vi.spyOn(remote, "updateWebinarEventById").mockResolvedValue(stored);
  const wizard = TestBed.inject(WebinarWizard);
  await wizard.source.fetchEventDetails(7);
  // A function, so that it reads the latest save at the moment it is called. The first argument
  // holds the changed fields.
  return { wizard, save, events, bannerName, sent: () => save.mock.lastCall?.[0] };
}

it("saves what its host has changed, and again after an answer that was lost", async () => {
  const { wizard, save, sent } = await openWizard();
  // Sends the page that was missing, so that the next save shows only what the new name changes:
  // the name itself and the page that contains it.
  await wizard.submitEvent();
  wizard.webinar.name = "Summer stars";
  await wizard.submitEvent();
  expect(Object.keys(sent() ?? {}).sort()).toEqual(["eventId", "eventName", "registrationPageConfig"]);

  wizard.webinar.name = "Autumn stars";
  vi.spyOn(console, "error").mockImplementation(() => {});
  save.mockRejectedValueOnce(new Error("No answer"));
  await expect(wizard.submitEvent()).rejects.toThrow("No answer");
  // This is the name of the last confirmed save. It still has to be sent, because the lost answer
  // leaves open whether "Autumn stars" was stored.
  wizard.webinar.name = "Summer stars";
  await wizard.submitEvent();
  expect(sent()).toMatchObject({ eventName: "Summer stars" });
});

it("saves over what another window has saved at the second press alone", async () => {
  const { wizard, save, events } = await openWizard();
  wizard.webinar.name = "Summer stars";
  // The other window moved the start by 24 hours. The end is 25 hours after the old start, so the
  // length is still one hour.
  const moved = { startTime: startTime + 86_400_000, endTime: startTime + 90_000_000, eventName: "Autumn stars" };
  vi.spyOn(events, "getMyEventsById").mockResolvedValue({ ...stored, ...moved });
  const error = { message: "Another window has changed its page", code: "CHANGED_ELSEWHERE", savedBy: "other" };
  // The refusal carries the mark of the window that saved last, which the second press hands back
  // as former.
  save.mockRejectedValueOnce(new HttpErrorResponse({ status: 409, error: { error } }));
  vi.spyOn(console, "error").mockImplementation(() => {});
  await expect(wizard.submitEvent()).rejects.toThrow();
  expect(wizard.idError, "its number is right").toBe("");
  await wizard.submitEvent();
  expect(save.mock.lastCall?.[4]).toMatchObject({ former: "other" });
  expect(save.mock.lastCall?.[0]).toMatchObject({ eventName: "Summer stars" });
  // This host didn't touch the start, so it isn't sent and the other window's time stands. The
  // page is sent, and has to show that time.
  expect(save.mock.lastCall?.[0]).not.toHaveProperty("startTime");
  expect(save.mock.lastCall?.[0].registrationPageConfig, "its hour is the other's").toContain(
    dateTimeText(moved, wizard.appState.UserPreference),
  );

  wizard.webinar.name = "Spring stars";
  await wizard.submitEvent();
  expect(save.mock.lastCall?.[4], "the other one may have saved again").toMatchObject({ former: null });
});

it("leaves the stage as the platform has it, with those whom the host has typed meanwhile", async () => {
  const { wizard, save, sent } = await openWizard();
  // The platform has already taken this presenter off the stage. The wizard only follows, so there
  // is nothing to save.
  wizard.followPresenter("bo@example.com", false);
  expect(wizard.isChanged).toBe(false);
  save.mockResolvedValue({ ...stored, presenterInviteList: "ada@example.com" });
  await wizard.submitEvent();
  expect(sent()).not.toHaveProperty("presenterInviteList");

  // One presenter is typed by the host and is a change to save, the other comes from the platform
  // and is not.
  wizard.webinar.speakers += ",Cy@example.com";
  wizard.followPresenter("di@example.com", true);
  save.mockResolvedValue({ ...stored, presenterInviteList: "eva@example.com,cy@example.com,di@example.com" });
  await wizard.submitEvent();
  expect(sent()).toMatchObject({ presenterInviteList: "ada@example.com,Cy@example.com,di@example.com" });
  // The fourth argument holds the values the change started from. Cy is missing there, which marks
  // Cy as the host's own addition.
  expect(save.mock.lastCall?.[3]).toMatchObject({ presenterInviteList: "ada@example.com,di@example.com" });
  expect(wizard.webinar.speakers, "chosen in another window").toContain("eva");
  // The answer has "cy" in lower case and the host typed "Cy", which must not count as a change.
  expect(wizard.isChanged).toBe(false);
});

it("waits for the stored banner before its page names it", async () => {
  const { wizard, events, bannerName, sent } = await openWizard();
  bannerName.mockResolvedValue("stars.png");
  // Stays open until the test resolves it, so the save surely begins while the picture is still
  // loading.
  const picture = Promise.withResolvers<Blob>();
  vi.spyOn(events, "getImageByEventId").mockReturnValue(picture.promise);
  void wizard.banner.load(7, false);
  const saving = wizard.submitEvent();
  picture.resolve(new Blob(["stars"], { type: "image/png" }));
  await saving;
  // The 7 is the eventId, which storedAddress puts before the name of the file.
  expect(sent()?.registrationPageConfig).toContain("/7/stars.png");
});

it("takes the banner along into a copy, also when it didn't come at first", async () => {
  const { wizard, events, bannerName } = await openWizard();
  bannerName.mockResolvedValue("stars.png");
  const canvas = new OffscreenCanvas(9, 9);
  // Called for its effect alone: convertToBlob can fail on a canvas that has no context yet.
  canvas.getContext("2d");
  const picture = await canvas.convertToBlob({ type: "image/png" });
  // Fails once and then delivers, so the save has to fetch the picture again before it can upload
  // it for the copy.
  vi.spyOn(events, "getImageByEventId").mockRejectedValueOnce(new Error("No answer")).mockResolvedValue(picture);
  const upload = vi.spyOn(events, "updateImg").mockResolvedValue({ success: true });
  await expect(wizard.banner.load(7, true)).rejects.toThrow("No answer");
  await wizard.submitEvent();
  expect(upload).toHaveBeenCalledOnce();
});

it("is left when the save that runs has ended, with every picture at its lasting address", async () => {
  // Has to come before openWizard, since TestBed refuses overrides once something has been
  // injected. Without providers of its own, the page shares the wizard of the test.
  TestBed.overrideComponent(PaidWebinarCreateComponent, { set: { template: "", providers: [], imports: [] } });
  const { wizard, sent } = await openWizard();
  const page = TestBed.createComponent(PaidWebinarCreateComponent).componentInstance;
  await wizard.source.fetchEventDetails(7);
  const upload = Promise.withResolvers<{ fileUrl: string }>();
  vi.spyOn(TestBed.inject(WebinarRemote), "uploadRegistrationMedia").mockReturnValue(upload.promise as never);
  await wizard.submitEvent();
  // A held file has a temporary blob: address, which must be replaced by the uploaded one before
  // the page is stored.
  const backgroundImage = wizard.files.hold(new File(["stars"], "stars.png", { type: "image/png" }));
  if (wizard.registrationData) wizard.registrationData = { ...wizard.registrationData, backgroundImage };
  void wizard.submitEvent();
  // Asked while the save still waits for the upload, so the answer can only come after it.
  const left = page.mayLeave();
  upload.resolve({ fileUrl: "/stored/stars.png" });
  expect(await left).toBe(true); // nothing is left to ask about
  expect(sent()?.registrationPageConfig).toContain("/stored/stars.png");
  expect(sent()?.registrationPageConfig).not.toContain("blob:");
});

it("stores every field that its host can change", () => {
  const draft = newDraft(null);
  // Values that can't be changed blindly: the availability must be one of the known states, the
  // refund is an object, and recordOf writes neither the tickets sold nor the host's address.
  const others = {
    ticketAvailability: "closed",
    refund: { refundPolicy: "full", refundDeadlineHours: 8 },
    ticketSold: 0,
    hostEmail: "",
  };
  // Null counts as 0 here and becomes 60,000. Instants move by a whole minute, so start and end
  // stay an hour apart.
  const another = (value: unknown) =>
    typeof value === "boolean" ? !value : typeof value === "string" ? `${value}1` : Number(value) + 60_000;
  const changed = Object.fromEntries(Object.entries(draft).map(([name, value]) => [name, another(value)]));
  // Later spreads win. The registration runs from 0 to 60,000, well before the start, so
  // registrationTimes leaves both values as they are.
  const webinar = {
    ...draft,
    ...changed,
    ...others,
    isCloseChosen: true,
    registrationOpenTime: 0,
    registrationCloseTime: 60_000,
  };
  expect(draftOf(recordOf(webinar as WebinarDraft, "UTC", ""), null)).toMatchObject(webinar);
});

it("shows once what its host has written of the old day when it is moved, and each time a button without a link", async () => {
  const { wizard, events } = await openWizard();
  await wizard.submitEvent();
  // Opens a new editor for each change, as a visit to the tab would. It needs an injection context
  // because it is created by hand.
  const change = (fields: PanelValues) => {
    const editor = TestBed.runInInjectionContext(() => new PageEditor());
    editor.changeData("event_datetime_text", fields);
    return editor;
  };
  change({ content: "Come on Friday", syncWithEvent: false });
  expect(await wizard.submitEvent(), "it has just been written").toBe(true);
  // One minute is enough to make the host's own text doubtful. The next save stops and leads to
  // the block, and the one after it goes through.
  wizard.webinar.startTime += 60_000;
  expect(await wizard.submitEvent()).toBe(false);
  expect([wizard.activeTab, wizard.blockToSee]).toEqual(["registration", "event_datetime_text"]);
  expect(await wizard.submitEvent()).toBe(true);

  const id = change({}).addBlock("button");
  // Unlike the old day, a button without a usable link stops the save at each press.
  for (const url of ["", "agenda", "javascript:alert(1)"]) {
    change({}).changeData(id, { url });
    expect(await wizard.submitEvent(), url).toBe(false);
  }
  change({}).changeData(id, { url: "www.acme.example/agenda.pdf" });
  expect(await wizard.submitEvent()).toBe(true);

  const registrationPageConfig = JSON.stringify(wizard.registrationData);
  vi.spyOn(events, "getMyEventsById").mockResolvedValue({ ...stored, registrationPageConfig });
  await wizard.source.fetchCloneSource(7);
  // A new colour says nothing about the text, which still speaks of the source's day.
  change({ color: "#123456" });
  expect(await wizard.submitEvent(), "a copy in another colour").toBe(false);
  // A second "copy 7" in a row would be ignored as already wanted. Loading the original in between
  // makes the copy start afresh.
  await wizard.source.fetchEventDetails(7);
  await wizard.source.fetchCloneSource(7);
  change({ content: "Come on Monday" });
  const isSound = [...wizard.checks].every((check) => check());
  expect(isSound, "a copy with its new day").toBe(true);
});

it("undoes also after a look at another tab, and stays in step with the webinar", async () => {
  const { wizard } = await openWizard();
  // The steps live in the wizard's state and not in the editor, so a second editor can undo what
  // the first one did.
  const openEditor = () => TestBed.runInInjectionContext(() => new PageEditor());
  const colours = () => wizard.registrationData?.backgroundColor;
  const editor = openEditor();
  const before = colours();
  editor.change({ backgroundColor: "#123456" });
  wizard.webinar.name = "Summer stars";
  const again = openEditor();
  again.undo();
  expect(colours()).toBe(before);
  // Undo takes back the colour alone. The name was changed after that step and has to stay on the
  // page.
  expect(JSON.stringify(wizard.registrationData)).toContain("Summer stars");
  await wizard.source.fetchCloneSource(7);
  // The undo above left a step to redo. Loading another webinar replaces the steps, so it can't be
  // applied to the copy.
  expect(openEditor().history.canRedo).toBe(false);
});
