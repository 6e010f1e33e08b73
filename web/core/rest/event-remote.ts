/*
 * Wraps the platform's calls about events, mostly in methods that return just the part of the
 * reply a caller needs. They hand a declaration and a body to the inherited `call`, which fills
 * the path, sends the other fields, and rejects on a refusal or a malformed reply. The picture
 * download and `stopWatchParty` go straight to the HTTP client and skip those checks. Long lists
 * run through `allPages`, and ends of days and months are worked out here. No call feeds the two
 * subjects: whoever changes an event has to call `dialogClosed` or `getPast` afterwards.
 */
import { Service } from "@angular/core";
import { addDays } from "date-fns";
import { firstValueFrom, Subject } from "rxjs";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { LinkType } from "../../../protocol/party-kinds.ts";
import type { BodyOf } from "../../../protocol/rest/call.ts";
import { eventCalls, eventImagePath, eventUploads } from "../../../protocol/rest/event-calls.ts";
import { type CalendarRange, eventListCalls } from "../../../protocol/rest/event-list-calls.ts";
import { eventPeopleCalls } from "../../../protocol/rest/event-people-calls.ts";
import type { PlaceInRoom } from "../../../protocol/room/session.ts";
import { clock } from "../dates/clock.ts";
import { beginningOf, dayOf } from "../dates/days.ts";
import { Remote } from "./remote.ts";

/** Calls about events. Lists on other screens load again when one of the subjects emits. */
@Service()
export class EventRemote extends Remote {
  /** Emits after an event was created, changed or deleted. */
  readonly dialogClose = new Subject<"close">();
  /** Emits after a past event was changed. */
  readonly getevent = new Subject<"event">();

  /**
   * A plain `Subject` keeps nothing, so a screen that subscribes after this misses it and has to
   * load its list by itself.
   */
  dialogClosed() {
    this.dialogClose.next("close");
  }
  getPast() {
    this.getevent.next("event");
  }

  /** Logs failures that the user needn't know about. */
  handleException = (error: unknown) => console.error("Events:", error);

  /**
   * Read anew at each use, so that a later change of `RestUrl` counts at once.
   */
  getRestUrl = () => `${this.appState.RestUrl}/event`;

  generateEventDetails = () => this.call(eventCalls.generateEventDetails, {});
  /**
   * Says only that the number exists, not whose event has it. `EventMaking.isTaken` therefore also
   * compares it with the event that its own earlier try has made.
   */
  async verifyCustomEventId(eventNumber: string) {
    return (await this.call(eventCalls.verifyCustomEventId, { eventNumber })).exist;
  }
  /**
   * After a lost answer, go through `EventMaking`, which looks for what was made before it calls
   * this again.
   */
  async createMyEvent(event: EventRecord, img: string | null = null) {
    return (await this.call(eventCalls.createMyEvent, { event, img })).event;
  }
  /** Fields that `event` leaves out stay as they are. */
  updateMyEventById(
    event: BodyOf<typeof eventCalls.updateMyEventById>["event"],
    editImg = false,
    imgFile: string | null = null,
  ) {
    // Resolves with the whole reply, unlike `createMyEvent`; `EventMaking.store` takes `event` out
    // of it.
    return this.call(eventCalls.updateMyEventById, { event, editImg, imgFile });
  }
  async getMyEventsById(eventId: number) {
    return (await this.call(eventCalls.getMyEventsById, { eventId })).event;
  }
  /**
   * A refusal rejects. `EventMaking.made` turns a lasting one into null but passes on a passing
   * one, so that a lost connection isn't taken for an event that doesn't exist.
   */
  async getEventByEventNumber(eventnumber: string) {
    return (await this.call(eventCalls.getEventByEventNumber, { eventnumber })).event;
  }
  deleteMyEventById = (eventId: number) => this.call(eventCalls.deleteMyEventById, { eventId });
  /** Asks whether somebody may enter. The reply's `event` is the one to enter. */
  roomJoinVerify(
    eventnumber: string,
    eventpass: string | null | undefined,
    isPreJoin = false,
    accesscode = "",
    kept: Pick<PlaceInRoom, "peerId" | "secret"> | null = null,
  ) {
    // Picks the two fields by name, because the object passed in may carry more than its type
    // tells, and that would be sent along. Without a kept place, null is sent.
    const place = kept && { peerId: kept.peerId, secret: kept.secret };
    const entry = { eventnumber, eventpass: eventpass ?? "", accesscode, isPreJoin, place };
    return this.call(eventCalls.roomJoinVerify, entry);
  }

  /** Uploads a banner. The form has the event's id as `eventId`, and the picture as `file`. */
  uploadImg = (form: FormData) => this.upload(eventUploads.uploadImg, form);
  /**
   * As with `uploadImg`, only `success` is looked at: `upload` doesn't parse the reply against a
   * declaration and sets no timeout.
   */
  updateImg = (form: FormData) => this.upload(eventUploads.updateImg, form);
  deleteMyEventImageById = (eventId: number) => this.call(eventCalls.deleteMyEventImageById, { eventId });
  /** Resolves with the banner's file name, or with `noBanner`. */
  async getImagePathByEventId(eventId: number) {
    return (await this.call(eventCalls.getImagePathByEventId, { eventId })).imagePath;
  }
  /**
   * The reply is a picture and not JSON, so it can't go through `call`. The bytes may still turn
   * out to be JSON, which `EventMediaService.createImageFromBlob` tells by their type and rejects.
   */
  getImageByEventId(eventId: number) {
    const address = `${this.appState.RestUrl}${eventImagePath}${String(eventId)}`;
    return firstValueFrom(this.http.get(address, { responseType: "blob" }));
  }

  getOnlyMyEvents(startTime: number, endTime?: number) {
    // An open end leaves the field out altogether. Each page is asked for with the same stretch.
    const stretch = endTime === undefined ? { startTime } : { startTime, endTime };
    return allPages((pageIndex) => this.call(eventListCalls.getOnlyMyEvents, { ...stretch, pageIndex }));
  }
  getMyEvents() {
    return allPages((pageIndex) => this.call(eventListCalls.getMyEvents, { pageIndex }));
  }
  /**
   * Gives a single page. The caller counts `pageIndex` up itself, unlike with the lists that go
   * through `allPages`.
   */
  async getMyViewAllEvents(pageSize: number, pageIndex: number, startTime: number) {
    return (await this.call(eventListCalls.getMyViewAllEvents, { pageSize, pageIndex, startTime })).events;
  }
  async getInvitationEvents() {
    return (await this.call(eventListCalls.getInvitationEvents, {})).events;
  }
  getPastEvents() {
    return allPages((pageIndex) => this.call(eventListCalls.getPastEvents, { pageIndex }));
  }
  /** The days with events in a month of the user's calendar, 1 to 12. */
  async getCalendarDots({ month, year }: { month: number; year: number }) {
    // `Date` counts months from 0, so `month - 1` is the month asked for and `month` is the one
    // after it.
    const startTime = beginningOf(new Date(year, month - 1));
    // For month 12 of 2025, index 12 rolls over to January 2026, and taking 1 away leaves the last
    // moment of December.
    const endTime = beginningOf(new Date(year, month)) - 1;
    return (await this.call(eventListCalls.getCalendarDots, { data: { startTime, endTime } })).data;
  }
  /**
   * `until` is the beginning of the day after the range. From a moment on 9 March, `2day` gives
   * the beginning of 11 March, and each other type that of 10 March.
   */
  async getCustomCalendarEvents({ type, customVal }: { type: CalendarRange; customVal: number }) {
    // Not every day has 24 hours, so the page says where the last one ends.
    const until = beginningOf(addDays(dayOf(customVal), type === "2day" ? 2 : 1));
    return (await this.call(eventListCalls.getCustomCalendarEvents, { data: { type, customVal, until } })).events;
  }
  async getEventsByName(name: string) {
    // The beginning of tomorrow, so that all of today lies before it. The day comes from `clock`,
    // which `AuthInterceptor` feeds with the `Date` headers of the platform's answers.
    const until = beginningOf(addDays(dayOf(clock.now()), 1));
    return (await this.call(eventListCalls.getEventsByName, { name, until })).events;
  }
  async getAllWatchPartyPastEvent(text: string) {
    return (await this.call(eventListCalls.getAllWatchPartyPastEvent, { text })).events;
  }
  async getHomeScreenPastGames(type: LinkType, eventavailable: "" | "future" | "live") {
    return (await this.call(eventListCalls.getHomeScreenPastGames, { type, eventavailable })).events;
  }

  async getPublicWatchParty(type: LinkType) {
    return (await this.call(eventListCalls.getPublicWatchParty, { type })).events;
  }
  pastEventPrivacyUpate(data: BodyOf<typeof eventListCalls.pastEventPrivacyUpate>["data"]) {
    return this.call(eventListCalls.pastEventPrivacyUpate, { data });
  }
  /**
   * An undefined `linkType` is left out of the request, while null stays among its fields, as
   * `addressOf` drops only undefined.
   */
  async playHighlightWatchParty(eventId: number, linkType?: string | null) {
    return (await this.call(eventListCalls.playHighlightWatchParty, { eventId, linkType })).event;
  }

  getRequestedEvent(eventNumber: string) {
    return this.call(eventPeopleCalls.getRequestedEvent, { eventNumber });
  }

  /** The recordings behind a link that somebody shared. */
  async resolveHighlightLink(teamName: string, highlightKey: string) {
    return (await this.call(eventListCalls.resolveHighlightLink, { teamName, highlightKey })).data;
  }
  playWatchParty = (eventId: number) => this.call(eventListCalls.playWatchParty, { eventId });
  /** Ends what `playWatchParty` has begun. This call arrives even when the page closes. */
  stopWatchParty(eventId: number) {
    // `call` has no way to set `keepalive`, so this builds the request itself. The path is used as
    // it stands and must not name fields. The reply isn't looked into: one with `success: false`
    // resolves, too.
    const address = this.appState.RestUrl + eventListCalls.stopWatchParty.path;
    return firstValueFrom(this.http.post(address, { eventId }, { keepalive: true }));
  }

  askForInvitation(request: BodyOf<typeof eventPeopleCalls.askForInvitation>) {
    return this.call(eventPeopleCalls.askForInvitation, request);
  }
  async getWatchPartyRsvpReplies(eventNumber: string) {
    // Here the call's `eventId` holds the event's number, a text. Accepting, rejecting and
    // cancelling send the numeric id under the same name.
    return (await this.call(eventPeopleCalls.getWatchPartyRsvpReplies, { eventId: eventNumber })).rsvpData;
  }
  async acceptWatchPartyRsvpReply(eventId: number, email: string) {
    return (await this.call(eventPeopleCalls.acceptWatchPartyRsvpReply, { eventId, email })).rsvpData;
  }
  async rejectWatchPartyRsvpReply(eventId: number, email: string) {
    return (await this.call(eventPeopleCalls.rejectWatchPartyRsvpReply, { eventId, email })).rsvpData;
  }
  async cancelWatchPartyRsvpReply(eventId: number, email: string) {
    return (await this.call(eventPeopleCalls.cancelWatchPartyRsvpReply, { eventId, email })).rsvpData;
  }
  /**
   * Waits for the answer, so that a refusal rejects, but hands nothing of the reply on.
   */
  async sendEmailToRsvpReply(eventId: number, emailsData: { id: string; isVimoUser: boolean }[]) {
    await this.call(eventPeopleCalls.sendEmailToRsvpReply, { eventId, emailsData });
  }

  async getEventLog(eventNumber: string) {
    return (await this.call(eventPeopleCalls.getEventLog, { eventid: eventNumber })).data;
  }
  /** Everyone who ever was at the event. */
  async getPeerLog(eventNumber: string) {
    // The call takes a stretch of time, so this gives one that is wide enough to count as always.
    // Its ends are texts, whereas `getPastEventTableLog` takes numbers.
    const always = { joindatetime: "2021-10-14 07:08:29", enddatetime: "9999-12-31 23:59:59" };
    return (await this.call(eventPeopleCalls.getPeerLog, { eventid: eventNumber, ...always })).data;
  }
  async getPastEventTableLog(eventid: number, joindatetime: number, enddatetime: number) {
    return (await this.call(eventPeopleCalls.getPastEventTableLog, { eventid, joindatetime, enddatetime })).event;
  }
  async findOccurrenceParticipants(peername: string, eventid: number, joindatetime: number, enddatetime: number) {
    const body = { peername, eventid, joindatetime, enddatetime };
    return (await this.call(eventPeopleCalls.findOccurrenceParticipants, body)).event;
  }
  async getViewPastEventTableLog(eventNumber: string) {
    return (await this.call(eventPeopleCalls.getViewPastEventTableLog, { eventid: eventNumber })).event;
  }
  async getParticipantExportLogs(eventid: number) {
    return (await this.call(eventPeopleCalls.getParticipantExportLogs, { eventid })).data;
  }
}

/** Loads a long list, which comes in pages. */
async function allPages<Event>(load: (pageIndex: number) => Promise<{ events: Event[]; hasMore: boolean }>) {
  const all: Event[] = [];
  // Starts with `hasMore` as true, so that page 0 is loaded in any case. Pages can't be loaded
  // side by side, as only a page's reply tells whether another follows: replies of true, true and
  // false load pages 0, 1 and 2.
  for (let pageIndex = 0, hasMore = true; hasMore; pageIndex++) {
    const page = await load(pageIndex);
    // An empty page doesn't end the loop; only `hasMore` does. If one page fails, the whole list
    // rejects and the pages before it are dropped.
    all.push(...page.events);
    hasMore = page.hasMore;
  }
  return all;
}
