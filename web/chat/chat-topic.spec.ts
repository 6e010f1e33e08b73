/*
 * Drives the chat through a room with a fake line, from the notifications that arrive to the
 * requests, open windows, unread counts and toasts that follow. roomWith sets up the room and its
 * peers: tell delivers a notification, socket.answers holds the reply or error for a request, and
 * socket.asked records what was requested. Services come from TestBed, so a test and the code
 * under test share one ChatService and its state. Uploads are replaced at HttpClient.post, and
 * tests about waiting for somebody run on fake timers.
 */
import { HttpClient } from "@angular/common/http";
import { TestBed } from "@angular/core/testing";
import { NEVER, of, Subject } from "rxjs";
import { afterEach, expect, it, vi } from "vitest";
import { Losses } from "../core/losses.ts";
import { RoomError } from "../core/rest/remote.ts";
import { ToastService } from "../core/toasts/toast-service.ts";
import { RoomTopics } from "../room/client/room-topics.ts";
import { SidePanel } from "../room/client/side-panel.ts";
import { group, idOf, peer, roomWith } from "../room/room-fixture.ts";
import { ChatImg } from "./chat-img.ts";
import { ChatService } from "./chat-service.ts";
import { ChatWindow } from "./chat-window.ts";
import { GifSearch } from "./gif-search.ts";

afterEach(() => vi.restoreAllMocks());

it("keeps what is written on the way back into the room, and sends it from there", async () => {
  const { room, socket } = roomWith("Ana");
  const write = (text: string) =>
    room.sendChatMessage({ channel: "EveryOne" }, { text, type: "text", fileContentType: "" });
  // An error as the answer makes the request fail. This one leaves the message in the queue,
  // unlike a refusal, which would take it out and put its text back into the draft.
  socket.answers.sendEveryOneMessage = new RoomError("Join the event first.", "NOT_JOINED");
  const lost = () => TestBed.inject(Losses).textOf("leave");
  await write("one");
  // The queue holds a message here, but the warning is only given while the room is reconnecting.
  expect(lost()).toBeNull();
  room.status = "reconnecting";
  expect(lost()).toBe("A message isn't sent yet.");
  await write("two");
  expect(room.unsentMessages).toHaveLength(2);

  // The answer has to change before the room is entered again, as entering starts the queue at
  // once.
  socket.answers.sendEveryOneMessage = { sentAt: 1 };
  room.status = "connected";
  room.entered.next();
  await expect.poll(() => room.unsentMessages).toEqual([]);
  // The first try of "one" was recorded as well, so only the last two requests count. They show
  // that the order of writing is kept.
  expect(socket.asked.slice(-2)).toMatchObject([
    ["sendEveryOneMessage", { message: { text: "one" } }],
    ["sendEveryOneMessage", { message: { text: "two" } }],
  ]);
});

// The third value is the draft expected at the end: empty when the message went out, its text when
// the room refused it. The queue ends up empty either way.
it.each([
  ["sends what was written for a group without a line", { sentAt: 1 }, ""],
  ["gives it back when its writer is in another by then", new RoomError("You are in another", "OTHER"), "Among us"],
])("%s", async (_, answer, draft) => {
  const { room, socket } = roomWith("Ana");
  const stand = (name: string) => {
    room.GS_Groups = [group(name, ["me", "Ana"])];
    room.updateGroupsDetails();
  };
  stand("one");
  room.status = "reconnecting";
  room.closeAndClear();
  await room.sendChatMessage({ channel: "GroupOne" }, { text: "Among us", type: "text", fileContentType: "" });
  // The writer is in another group before the message leaves. The request must still name group
  // "one", as the message took its group along when it was written.
  stand("two");
  room.status = "connected";
  socket.answers.sendGroupMessage = answer;
  room.entered.next();
  await expect.poll(() => room.unsentMessages).toEqual([]);
  // The single entry also shows that nothing was requested while the line was broken, and that a
  // refusal isn't tried again.
  expect(socket.asked).toMatchObject([["sendGroupMessage", { groupId: idOf("one") }]]);
  expect(TestBed.inject(ChatService).draftOf({ channel: "GroupOne" }).text).toBe(draft);
});

it("closes the group's chat while a host has groups disabled", () => {
  const { room, tell } = roomWith("Ana");
  room.Event_isBreakoutRoomEnabled = true;
  room.updateGroupsDetails();
  const chat = TestBed.inject(ChatService);
  const shown = () => [chat.shownChats.map(({ title }) => title), TestBed.inject(SidePanel).shown];
  chat.openGroupOnePanel();
  expect(shown()).toEqual([["Group Chat"], "chat"]);
  // The chat stays among the open ones and is only left out of shownChats, so the next
  // notification can bring it back without anybody opening it.
  tell("breakoutRoomStatusChanged", { status: false });
  expect(shown()).toEqual([[], null]);
  tell("breakoutRoomStatusChanged", { status: true });
  expect(shown()).toEqual([["Group Chat"], "chat"]);
});

it("sends words at once, and files one after the other", async () => {
  const { room, socket } = roomWith("Ana");
  vi.spyOn(TestBed.inject(GifSearch), "loadGIFCategories").mockResolvedValue();
  // Each upload stays pending until the test emits a reply on its subject, which lets the test
  // look at the state between two files.
  const uploads: Subject<unknown>[] = [];
  vi.spyOn(TestBed.inject(HttpClient), "post").mockImplementation(() => {
    const upload = new Subject();
    uploads.push(upload);
    return upload;
  });
  socket.answers.sendEveryOneMessage = { sentAt: 1 };
  const { componentRef, componentInstance: chat } = TestBed.createComponent(ChatWindow);
  componentRef.setInput("conversation", { channel: "EveryOne", title: "Messages", collapse: false });
  chat.ngOnInit();
  // A file's message has the platform's name for it as text, so its own file name is compared
  // instead.
  const written = () => chat.messages.map(({ fileName, text }) => fileName ?? text);
  const drop = new DragEvent("drop", { cancelable: true, dataTransfer: new DataTransfer() });
  drop.dataTransfer?.items.add(new File(["One"], "one.pdf"));
  chat.onDrop(drop);
  chat.draft.text = "Here it is";
  void chat.send();
  chat.draft.add(new File(["Two"], "two.pdf"));
  chat.draft.text = "And another";
  void chat.send();
  // No upload has been answered yet, so both texts have overtaken the files they were sent with.
  await expect.poll(written).toEqual(["Here it is", "And another"]);
  // One upload for two files: the second has to wait for the reply to the first.
  expect([uploads.length, chat.draft.canSend]).toEqual([1, false]);
  for (const name of ["one", "two"]) {
    // For "two" this waits until the reply to "one" has started the second upload. Without
    // waiting, at(-1) would still be the first subject.
    await expect.poll(() => uploads.length).toBe(name === "one" ? 1 : 2);
    uploads.at(-1)?.next({ success: true, name });
  }
  await expect.poll(written).toEqual(["Here it is", "And another", "one.pdf", "two.pdf"]);
  expect([chat.draft.previewFiles, room.unsentMessages]).toEqual([[], []]);
});

it("sends a phone's photo as light as a screen needs it, and a drawing as it is", async () => {
  roomWith("Ana");
  vi.spyOn(TestBed.inject(GifSearch), "loadGIFCategories").mockResolvedValue();
  const upload = vi.spyOn(TestBed.inject(HttpClient), "post").mockReturnValue(of({ success: true, name: "a1b2" }));
  const { componentRef, componentInstance: chat } = TestBed.createComponent(ChatWindow);
  componentRef.setInput("conversation", { channel: "EveryOne", title: "Messages", collapse: false });
  const canvas = new OffscreenCanvas(4000, 3000);
  const context = canvas.getContext("2d");
  // Draws 1000 stripes, one in every third row, each three pixels shorter than the one before:
  // 4000 wide at the top, 1003 at row 2997.
  for (let line = 0; line < 3000; line += 3) context?.fillRect(0, line, 4000 - line, 1);
  for (const type of ["image/jpeg", "image/png"]) {
    const file = new File([await canvas.convertToBlob({ type })], "picture", { type });
    chat.draft.add(file);
    await chat.send();
    // The second argument of post is the form that is uploaded, with the file under "file".
    const sent = (upload.mock.lastCall?.[1] as FormData).get("file") as File;
    // The type stays the same for both. Only the JPEG may have become smaller; the PNG must not.
    expect([sent.type, sent.size < file.size]).toEqual([type, type === "image/jpeg"]);
  }
});

// The last value is how many files the draft takes. Each clipboard holds a picture, so the markup
// beside it decides: cells with text are left to the browser to paste.
it.each([
  ["a picture", '<meta charset="utf-8"><img src="https://example.com/a.png" alt="A">', 1],
  ["a screenshot", "", 1],
  ["cells of a spreadsheet as text", "<style>td { color: red }</style><table><td>12</td></table>", 0],
])("takes %s from the clipboard", (_case, markup, count) => {
  roomWith("Ana");
  vi.spyOn(TestBed.inject(GifSearch), "loadGIFCategories").mockResolvedValue();
  const { componentRef, componentInstance: chat } = TestBed.createComponent(ChatWindow);
  componentRef.setInput("conversation", { channel: "EveryOne", title: "Messages", collapse: false });
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File(["x"], "image.png", { type: "image/png" }));
  // A screenshot comes without markup, so its clipboard has no text/html entry at all, not even an
  // empty one.
  if (markup) clipboardData.setData("text/html", markup);
  const paste = new ClipboardEvent("paste", { clipboardData, cancelable: true });
  chat.onPaste(paste);
  // The browser's own paste is only prevented when the chat took the picture. Otherwise the text
  // of the cells would be lost.
  expect([chat.draft.previewFiles.length, paste.defaultPrevented]).toEqual([count, count > 0]);
});

it("sends nothing into the next event that was on its way with a file as the last one was left, nor tells of it", async () => {
  const { room } = roomWith("Ana");
  const toast = vi.spyOn(room.activity, "toast");
  vi.spyOn(TestBed.inject(GifSearch), "loadGIFCategories").mockResolvedValue();
  // This upload never answers, so send can only finish because leaving the room ends it.
  const upload = vi.spyOn(TestBed.inject(HttpClient), "post").mockReturnValue(NEVER);
  const { componentRef, componentInstance: chat } = TestBed.createComponent(ChatWindow);
  componentRef.setInput("conversation", { channel: "EveryOne", title: "Messages", collapse: false });
  chat.ngOnInit();
  chat.draft.add(new File(["Offer"], "offer.pdf"));
  const sending = chat.send();
  // The room must close while the file is under way, so the test waits for the upload to start
  // first.
  await expect.poll(() => upload.mock.calls).toHaveLength(1);
  room.close();
  await sending;
  expect(room.unsentMessages).toEqual([]);
  expect(toast).not.toHaveBeenCalled();
});

it("leaves the talk open with who only loads the page again, and closes it when they have left", () => {
  vi.useFakeTimers();
  const { tell } = roomWith("Ana");
  const chat = TestBed.inject(ChatService);
  const peerId = idOf("Ana");
  chat.openChat({ peerId, name: "Ana" });
  const isOpenLaterOn = () => {
    // 40 seconds are more than the 30 that ChatTopic waits before it closes a chat.
    vi.advanceTimersByTime(40_000);
    return chat.openChats.length > 0;
  };
  tell("peerClosed", { peerId });
  // A reload looks like this: goodbye, then the same id again. The wait that began with the
  // goodbye finds her back and leaves the chat open.
  tell("newPeer", peer("Ana"));
  expect(isOpenLaterOn()).toBe(true);
  tell("peerClosed", { peerId });
  expect(isOpenLaterOn()).toBe(false);
  vi.useRealTimers();
});

it("goes on with the talk, and what is written for it, when the other one comes back on another page", () => {
  vi.useFakeTimers();
  const { tell } = roomWith("Ana", "Bo");
  const [chat, toasts] = [TestBed.inject(ChatService), TestBed.inject(ToastService)];
  const [former, peerId] = [idOf("Ana"), idOf("Anew")];
  const write = (srcId: string, text: string, sentAt: number) => {
    // The id is made from the text, so "One" and "Two" differ. With equal ids the second would be
    // dropped as a repeat.
    const message = { id: text.padEnd(8), srcId, destId: idOf("me"), userName: "Ana", text, sentAt, isByHost: false };
    tell("newPrivateChatMessage", { message: { ...message, textType: "text", fileContentType: "nothing" } });
  };
  write(former, "One", 1);
  // The notice is taken before the chat opens, as opening removes it from the list. Its callback
  // was made for the former id.
  const notice = toasts.groupNotifications.at(-1);
  chat.openChat({ peerId: former, name: "Ana" });
  chat.draftOf({ channel: "Personal", peerId: former }).text = "I was saying";
  tell("peerClosed", { peerId: former });
  // This arrives within the 30 seconds. It changes the peer id of the open chat itself, so the
  // wait that is already running checks the new id and finds her there.
  tell("privateChatGoesOn", { former: [former], peerId });
  tell("newPeer", { ...peer("Ana"), id: peerId });
  write(peerId, "Two", 2);
  vi.advanceTimersByTime(40_000);
  expect(chat.openChats).toMatchObject([{ title: "Ana", peerId }]);
  const [open] = chat.openChats;
  expect(open && chat.messagesOf(open).map(({ text }) => text)).toEqual(["One", "Two"]);
  expect(open && chat.draftOf(open).text).toBe("I was saying");
  // The click still asks for the former id. It has to lead to the chat that is open under the new
  // one, not open a second.
  notice?.clickCallback?.();
  expect(chat.openChats).toHaveLength(1);
  expect(chat.unreadPrivateChatCounts[peerId]).toBe(0);
  vi.useRealTimers();
});

it("sends a file to the end while the other one comes and goes on several pages", async () => {
  const { socket, tell } = roomWith("Ana");
  vi.spyOn(TestBed.inject(GifSearch), "loadGIFCategories").mockResolvedValue();
  const upload = new Subject();
  const post = vi.spyOn(TestBed.inject(HttpClient), "post").mockReturnValue(upload);
  socket.answers.sendPrivateMessage = { sentAt: 1 };
  const service = TestBed.inject(ChatService);
  const [former, peerId, next] = [idOf("Old"), idOf("Ana"), idOf("Anew")];
  service.openChat({ peerId, name: "Ana" });
  const { componentRef, componentInstance: chat } = TestBed.createComponent(ChatWindow);
  componentRef.setInput("conversation", service.openChats[0]);
  chat.draft.add(new File(["Plan"], "plan.pdf"));
  const sending = chat.send();
  // The draft under Ana's id is sending, so it has to be the one that stays when the empty draft
  // of the older page is joined with it.
  tell("privateChatGoesOn", { former: [former], peerId });
  await expect.poll(() => post.mock.calls).toHaveLength(1);
  // With the chat closed, no open chat carries the new id on, yet the finished file must still
  // reach the last page.
  service.closeAll();
  // Both earlier pages are named, so chats are moved from each of them to the newest.
  tell("privateChatGoesOn", { former: [former, peerId], peerId: next });
  upload.next({ success: true, name: "a1b2" });
  await sending;
  const sent = () => service.messagesOf({ channel: "Personal", peerId: next });
  await expect.poll(sent).toMatchObject([{ fileName: "plan.pdf" }]);
  expect(service.draftOf({ channel: "Personal", peerId: next }).previewFiles).toEqual([]);
});

it("keeps what somebody wrote before they left within reach", () => {
  vi.useFakeTimers();
  const { tell } = roomWith("Ana", "Bo");
  const [chat, toasts] = [TestBed.inject(ChatService), TestBed.inject(ToastService)];
  const write = (userName: string, text: string) => {
    const message = {
      id: `from ${userName}`.padEnd(8),
      srcId: idOf(userName),
      destId: idOf("me"),
      userName,
      text,
      isByHost: false,
    };
    const kind = { textType: "text", fileContentType: "nothing" } as const;
    tell("newPrivateChatMessage", { message: { ...message, ...kind, sentAt: 1 } });
  };
  const openLast = () => {
    toasts.groupNotifications.at(-1)?.clickCallback?.();
    return chat.openChats.flatMap((open) => chat.messagesOf(open).map(({ text }) => text));
  };
  write("Ana", "The key is with Bo");
  // No chat with Ana is open when she leaves, so nothing waits to close. Her message and its
  // notice stay, and a click opens the talk although she is gone.
  tell("peerClosed", { peerId: idOf("Ana") });
  expect(openLast()).toEqual(["The key is with Bo"]);
  chat.closeAll();

  write("Bo", "It is under the mat");
  openLast();
  tell("peerClosed", { peerId: idOf("Bo") });
  vi.advanceTimersByTime(40_000);
  expect(chat.openChats).toEqual([]);
  // The notice that the chat was closed is now the last one. Its click opens the talk again, with
  // the messages that closing left alone.
  expect(openLast()).toEqual(["It is under the mat"]);
  vi.useRealTimers();
});

it("closes the talk with who has left also when the own line broke meanwhile", () => {
  vi.useFakeTimers();
  const { room } = roomWith("Ana", "Bo");
  const chat = TestBed.inject(ChatService);
  for (const name of ["Ana", "Bo"]) chat.openChat({ peerId: idOf(name), name });
  room.status = "reconnecting";
  room.closeAndClear();
  room.status = "connected";
  // Nobody tells that Ana left while the own line was broken; she is just not in the snapshot. So
  // the open chats are checked again on entering.
  TestBed.inject(RoomTopics).applySnapshot({ peers: [peer("Bo")] });
  room.entered.next();
  vi.advanceTimersByTime(40_000);
  expect(chat.openChats).toMatchObject([{ title: "Bo" }]);
  vi.useRealTimers();
});

/**
 * The message's id is its text filled up to eight characters, so different texts are different
 * messages. The sender isn't the reader, which lets them count as unread.
 */
const says = (text: string) => ({
  message: {
    id: text.padEnd(8),
    srcId: "ana00000",
    isByHost: false,
    userName: "Ana",
    text,
    type: "text",
    fileContentType: "",
    sentAt: 1,
  },
});

it("marks in a toast what a host has written, and no name that looks like it", async () => {
  const { tell } = roomWith("Ana");
  const marked = () => document.querySelector<HTMLElement>(".toast mark")?.innerText;
  const { message } = says("Hello");
  tell("newEveryOneChatMessage", { message: { ...message, isByHost: true } });
  await expect.poll(marked).toBe("(Host)");
  // The new id is needed, as a message with a known one is ignored. The markup in the name must
  // show as plain text, so no mark element may be left.
  tell("newEveryOneChatMessage", { message: { ...message, id: "the next", userName: "Ana <mark>(Host)</mark>" } });
  await expect.poll(marked).toBeUndefined();
});

it("has read what came meanwhile once its reader looks at the page again", () => {
  const { tell } = roomWith("Ana");
  const chat = TestBed.inject(ChatService);
  const look = (isHidden: boolean) => {
    // The test can't hide its own page, so it replaces the getter and sends the event that
    // ChatService listens to.
    vi.spyOn(document, "hidden", "get").mockReturnValue(isHidden);
    document.dispatchEvent(new Event("visibilitychange"));
  };
  chat.openEveryOnePanel();
  look(true);
  tell("newEveryOneChatMessage", says("Hello?"));
  // The chat is open and unfolded, but nobody sees it on a hidden page, so the message counts and
  // is told.
  expect([chat.unreadEveryOneCount, chat.notificationService.groupNotifications.length]).toEqual([1, 1]);
  look(false);
  expect([chat.unreadEveryOneCount, chat.notificationService.groupNotifications]).toEqual([0, []]);
});

it("only counts what is written to everyone beside a tournament's game", () => {
  const { room, tell } = roomWith("Ana");
  room.ME_event = { layout: "square", isTournamentMode: true, tournamentNumber: "200" };
  tell("newEveryOneChatMessage", says("What a shot"));
  const chat = TestBed.inject(ChatService);
  expect([chat.unreadEveryOneCount, chat.notificationService.groupNotifications]).toEqual([1, []]);
});

it("counts what was written while the line was broken, and nothing that was there before", () => {
  const { room } = roomWith("Ana");
  const [chat, topics] = [TestBed.inject(ChatService), TestBed.inject(RoomTopics)];
  const [first, second] = [says("Before").message, says("Meanwhile").message];
  // On a first join nothing in the snapshot counts as unread, however new it is.
  topics.applySnapshot({ chatMessages: [first] });
  room.status = "reconnecting";
  topics.clear();
  // The last message seen was sent at 1. So the first one, at 1, isn't counted again, and the
  // second, at 2, is.
  topics.applySnapshot({ chatMessages: [first, { ...second, sentAt: 2 }] });
  expect(chat.unreadEveryOneCount).toBe(1);
});

it("loads a picture when it is seen, and only once", async () => {
  roomWith("Ana");
  const load = vi.spyOn(TestBed.inject(HttpClient), "post").mockReturnValue(of(new Blob(["x"], { type: "image/png" })));
  const message = { id: "p", userName: "Ana", text: "kept.png", type: "png", fileContentType: "image/png" };
  const show = (top: string) => {
    const fixture = TestBed.createComponent(ChatImg);
    fixture.componentRef.setInput("message", message);
    const element = fixture.nativeElement as HTMLElement;
    Object.assign(element.style, { position: "absolute", top });
    fixture.detectChanges();
    return fixture.componentInstance;
  };
  // Far below the visible part of the page, this picture must not load. It is checked after the
  // other one has, so it had its chance.
  const below = show("9000px");
  const seen = show("0");
  await expect.poll(() => seen.imageData).toMatch("blob:");
  expect(below.imageData).toBe("");
  const again = show("0");
  await expect.poll(() => again.imageData).toMatch("blob:");
  // The second picture on show has the same name and takes what was loaded for the first.
  expect(load).toHaveBeenCalledOnce();
});

it("puts an emoji where the cursor is, and the next one behind it", async () => {
  roomWith("Ana");
  vi.spyOn(TestBed.inject(GifSearch), "loadGIFCategories").mockResolvedValue();
  const fixture = TestBed.createComponent(ChatWindow);
  fixture.componentRef.setInput("conversation", { channel: "EveryOne", title: "Messages", collapse: false });
  fixture.detectChanges();
  const { componentInstance: chat } = fixture;
  const draw = async () => {
    fixture.detectChanges();
    await fixture.whenStable();
  };
  chat.draft.text = "Hello!";
  await draw();
  // Position 5 is between "Hello" and "!".
  chat.input?.nativeElement.setSelectionRange(5, 5);
  for (const emoji of ["👋", "🎂"]) {
    chat.addEmoji(emoji);
    // The field must be drawn between the two. Each emoji takes two UTF-16 units, so the cursor
    // has to go from 5 to 7 for the cake to land behind the hand.
    await draw();
  }
  expect([chat.draft.text, chat.input?.nativeElement.value]).toEqual(["Hello👋🎂!", "Hello👋🎂!"]);
});
