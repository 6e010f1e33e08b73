/*
 * Runs a webinar with a host and two guests, Ana and Bo, and checks what reaches whom and what is
 * refused. People send requests over their sockets, and the tests compare the answers and the news
 * they are told. Silence is tested by first waiting for something that must arrive. `forget`
 * clears what somebody has been told, so that a later check can't be met by older news.
 */
import { afterEach, beforeEach, describe, expect, it } from "vitest";
import { ProducerKind, ReactionKind } from "../../protocol/enumerations.ts";
import type { GroupRecord } from "../../protocol/room/group-record.ts";
import { guestToken, hostToken, startRooms, type Person } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
let host: Person;
let ana: Person;
let bo: Person;

// New rooms for each test, because toggles, places on the stage and news would otherwise carry
// over. The address in `presenterInviteList` is what lets whoever joins with `guestToken` come as
// a presenter.
beforeEach(async () => {
  rooms = await startRooms({ isWebinarMode: true, lockLobby: true, presenterInviteList: "guest@vimo.test," });
  ({ host, ana, bo } = await rooms.meet());
});
afterEach(() => rooms.close());

/**
 * Joins again and reads the answer, which lists the others as this person may see them, without
 * themselves.
 */
const peersOf = async (person: Person) => ((await person.join()).peers ?? []).map(({ id }) => id);
/**
 * The ids in each group, again as this person may see them: for Ana, Bo is missing from her own
 * group.
 */
const groupsOf = async (person: Person) =>
  ((await person.ask("getAllGroups")).data as GroupRecord[]).map(({ peers }) => peers);
const written = { text: "Hello", fileContentType: "" };
const toMany = (id: string) => ({ message: { id: `message${id}`, type: "text", ...written } });
/**
 * Takes the id of the person it is for as `destId`.
 */
const letter = (id: string, { id: destId }: Person) => ({
  message: { id: `letter${id}`, textType: "text", destId, ...written },
});

describe("a webinar's audience", () => {
  // Everything is checked from both sides: the host must hear what Ana must not, or her silence
  // would prove nothing.
  it("learns of the stage and of nobody else", async () => {
    expect(await peersOf(ana)).toEqual([host.id]);
    expect(await peersOf(host)).toEqual([ana.id, bo.id]);
    expect(await groupsOf(ana)).toEqual([[host.id], [ana.id]]);
    expect(await groupsOf(host)).toEqual([[host.id], [ana.id, bo.id]]);

    for (const person of [host, ana]) person.forget();
    await bo.ask("raiseHand");
    await bo.ask("voiceActivity", { peerID: bo.id, audioVolume: 3 });
    // Waits until the voice activity is out, before somebody else comes and goes.
    await host.hears("newVoiceActivity");
    const cy = rooms.person("cy000000");
    await cy.join();
    cy.socket.disconnect();
    await host.hears("peerClosed");
    // All four kinds of news have really been sent, so they could have reached Ana as well.
    expect(host.told.map(({ type }) => type)).toEqual(
      expect.arrayContaining(["peerRaiseHandChanged", "newVoiceActivity", "newPeer", "peerClosed"]),
    );
    // A round trip on Ana's own connection: news sent to her earlier arrives before this answer.
    // Without it, the check below might look too soon.
    await ana.send("getRoomStatus");
    // Counts of reactions are let through, as Bo's raised hand is part of them without his name.
    expect(ana.told.filter(({ type }) => type !== "audienceReactions")).toEqual([]);
  });

  it("sees that somebody claps, and not who", async () => {
    await ana.ask("updateReactionsStatus", { reactionType: ReactionKind.UpVote, status: true });
    await bo.ask("updateReactionsStatus", { reactionType: ReactionKind.UpVote, status: true });
    await bo.ask("raiseHand");
    // Two claps and one hand, added up over the audience.
    expect(await ana.hears("audienceReactions")).toEqual({ "👍": 2, "✋": 1 });
    expect(JSON.stringify(ana.told)).not.toContain(bo.id);
    // The host gets the news with names instead of the counts.
    expect(await host.heard("audienceReactions")).toEqual([]);
    expect(await host.hears("peerRaiseHandChanged")).toMatchObject({ peerId: bo.id });
  });

  it("sees that somebody records, and not who", async () => {
    await host.ask("recordAllow", { id: bo.id, value: "access" });
    await bo.ask("enableRecording");
    expect(await ana.hears("recordingStarted")).toEqual({ totalRecordCount: 1 });
    // The same event as Ana's, but with the `peerId` that hers leaves out.
    expect(await host.hears("recordingStarted")).toEqual({ peerId: bo.id, totalRecordCount: 1 });
    // Leaving ends the recording too, and the count goes from 1 back to 0.
    bo.socket.disconnect();
    expect(await ana.hears("recordingStopped")).toEqual({ totalRecordCount: 0 });
  });

  it("knows whoever is on the stage, as long as they are, and they know all", async () => {
    await ana.ask("raiseHand");
    await host.ask("makePresenter", { peerId: ana.id });
    // Ana was in the room all along. For Bo she is new because she has become visible by stepping
    // onto the stage, and he becomes visible to her in the same way.
    expect(await bo.hears("newPeer")).toMatchObject({ id: ana.id, isWebinarPresenter: true });
    expect(await ana.hears("peerRaiseHandChanged"), "it is her turn").toMatchObject({ peerId: ana.id, mode: false });
    expect(await ana.hears("newPeer")).toMatchObject({ id: bo.id });
    expect(await groupsOf(bo)).toEqual([[host.id, ana.id], [bo.id]]);
    await host.ask("removePresenter", { peerId: ana.id });
    // Nobody has left: `peerClosed` also tells that somebody is out of sight again, here in both
    // directions.
    expect(await bo.hears("peerClosed")).toEqual({ peerId: ana.id });
    expect(await ana.hears("peerClosed")).toEqual({ peerId: bo.id });
  });

  it("sees each other as soon as the host wants it, also after a restart of the back end", async () => {
    // News of the groups from the meeting may still be on its way. Were it to come after `forget`,
    // it would pass for the one expected below.
    await new Promise((told) => setTimeout(told, 150)); // that the groups were as before
    ana.forget();
    await host.ask("updateShowParticipantsToggle", true);
    expect(await ana.hears("newPeer")).toMatchObject({ id: bo.id });
    expect(await ana.hears("updateShowParticipantsToggle")).toBe(true);
    // Comes without data: it tells that the groups are different, not how.
    expect(await ana.hears("groupsChanged"), "where they stand").toBeUndefined();
    // Time for the changed setting to be kept, as the restarted back end has to find it.
    await new Promise((kept) => setTimeout(kept, 300));
    // Begins to listen before the restart, so that a quick reconnection isn't missed.
    const isBack = ana.reconnects();
    await rooms.restart();
    await isBack;
    expect(await peersOf(ana)).toContain(bo.id);
  });

  // Both toggles have to be on first: one shows the audience to each other, the other allows Ana's
  // camera.
  it("is seen by nobody from the moment the host hides it", async () => {
    await host.ask("updateShowParticipantsToggle", true);
    await host.ask("updateParticipantsVideoToggle", true);
    await ana.produce("video", ProducerKind.Webcam);
    // Bo needs a transport for receiving before he can be connected to a camera.
    await bo.ask("createWebRtcTransport", { direction: "recv" });
    const camera = { peerId: ana.id, connectionType: ProducerKind.Webcam };
    const { id: consumerId } = (await bo.ask("connectConsumer", camera)).data as { id: string };
    await host.ask("updateShowParticipantsToggle", false);
    // Compared by id, so that it is Ana's camera that has closed for Bo and not some other stream.
    expect(await bo.hears("consumerClosed")).toEqual({ consumerId });
  });

  // Requests are sent directly, as a changed page could do it, so the refusals have to come from
  // the back end.
  it("sends nothing that the event doesn't let it, whatever a page tries", async () => {
    const forbidden = { errorCode: "NOT_ALLOWED" };
    expect(await ana.produce("audio", ProducerKind.Mic)).toMatchObject(forbidden);
    expect(await ana.produce("video", ProducerKind.Webcam)).toMatchObject(forbidden);
    expect(await ana.produce("video", ProducerKind.ShareScreen)).toMatchObject(forbidden);
    expect(await ana.produce("video", ProducerKind.PresentationVideo)).toMatchObject(forbidden);
    expect(await ana.send("sendGroupMessage", toMany("0"))).toMatchObject(forbidden);
    expect(await ana.send("leaveAndCreateGroup", { myGid: "group000", newGid: "group001" })).toMatchObject(forbidden);
    for (const request of ["updatePublicChatToggle", "updateParticipantsAudioToggle"])
      expect(await ana.send(request, true)).toMatchObject(forbidden);
    expect(await ana.send("endWebinarEvent")).toMatchObject(forbidden);

    await host.ask("updateParticipantsAudioToggle", true);
    // The same request that was refused above, so it was the setting that decided.
    expect(await ana.produce("audio", ProducerKind.Mic)).toMatchObject({ success: true });
    host.forget();
    await host.ask("updateParticipantsAudioToggle", false);
    // Switching it off also ends the microphone that is already running.
    expect(await host.hears("producerStatusChanged")).toEqual({ peerId: ana.id, sourceType: "mic", status: false });
  });

  it("writes to everyone while the host lets it, and answers who wrote to it", async () => {
    const off = { errorCode: "CHAT_OFF" };
    expect(await ana.send("sendEveryOneMessage", toMany("01"))).toMatchObject({ success: true });
    await host.ask("updatePublicChatToggle", false);
    expect(await ana.send("sendEveryOneMessage", toMany("02"))).toMatchObject(off);
    // With the public chat off, Ana can't write to the host of her own accord. After the host's
    // letter below, the same request goes through.
    expect(await ana.send("sendPrivateMessage", letter("03", host))).toMatchObject(off);
    expect(await host.send("sendPrivateMessage", letter("04", ana))).toMatchObject({ success: true });
    expect(await ana.send("sendPrivateMessage", letter("05", host))).toMatchObject({ success: true });
  });
});

describe("the stage of a webinar", () => {
  // Of three places, the two devices take one, and Ana and Bo the others. Counted by device, it
  // would be 2 + 2, and Bo would be refused.
  it("has one place for who presents on two devices", async () => {
    for (const id of ["laptop00", "phone000"]) await rooms.person(id, { token: guestToken }).join();
    for (const { id: peerId } of [ana, bo])
      expect(await host.send("makePresenter", { peerId })).toMatchObject({ success: true });
  });

  it("has three places beside the host, also for who was invited and comes late", async () => {
    const guests = [ana, bo, rooms.person("cy000000")];
    await guests[2]?.join();
    for (const { id: peerId } of guests) await host.ask("makePresenter", { peerId });
    const fourth = rooms.person("di000000");
    await fourth.join();
    // Three guests are on the stage beside the host, so a fourth doesn't fit.
    expect(await host.send("makePresenter", { peerId: fourth.id })).toMatchObject({ errorCode: "STAGE_FULL" });

    const invited = rooms.person("eva00000", { token: guestToken });
    // The invitation keeps no place free: with a full stage the guest still gets in, but as
    // audience, and the host is told.
    expect((await invited.join()).me).toMatchObject({ isWebinarPresenter: false });
    expect(await host.hears("simpleGroupNotification")).toMatchObject({
      message: expect.stringContaining("the stage is full") as string,
    });
    // The first group is the stage, with the host and the three guests; the late guest stands in
    // the other one.
    expect(await groupsOf(host)).toEqual([
      [host.id, ...guests.map(({ id }) => id)],
      [fourth.id, invited.id],
    ]);
  });

  it("hears no more of a presenter from the moment they are none", async () => {
    const invited = rooms.person("eva00000", { token: guestToken });
    // On the stage at once, by the invitation, without `makePresenter`.
    expect((await invited.join()).me).toMatchObject({ isWebinarPresenter: true });
    expect(await invited.produce("audio", ProducerKind.Mic)).toMatchObject({ success: true });
    expect(await ana.hears("producerStatusChanged")).toMatchObject({ peerId: invited.id, status: true });
    // Drops the news that the microphone was switched on, so that what follows is about its end.
    host.forget();
    await host.ask("removePresenter", { peerId: invited.id });
    expect(await host.hears("producerStatusChanged")).toMatchObject({ peerId: invited.id, status: false });
  });

  it("has one presentation, whoever begins at the same moment", async () => {
    const invited = rooms.person("eva00000", { token: guestToken });
    await invited.join();
    // Both requests are under way before either is answered. Which one wins is left open, so the
    // checks look for one success and one refusal, whoever gets them.
    const answers = await Promise.all(
      [host, invited].map((person) => person.produce("video", ProducerKind.PresentationVideo)),
    );
    expect(answers.filter(({ success }) => success)).toHaveLength(1);
    expect(answers.find(({ success }) => !success)).toMatchObject({
      errorCode: "PRESENTATION_RUNNING",
      error: expect.stringContaining("is presenting already") as string,
    });
  });

  it("ends the webinar for everyone", async () => {
    await host.ask("endWebinarEvent");
    expect(await ana.hears("meetingEnded")).toEqual({ message: "The webinar has been ended by host." });
  });
});

// Ana has to hear that the host is gone before the new page joins, or the two could overlap. The
// new page has another id, so the role comes from the token and not from the page.
it("goes on without its host, who comes back as host", async () => {
  host.socket.disconnect();
  await ana.hears("peerClosed");
  const again = rooms.person("host0001", { token: hostToken });
  expect((await again.join()).me).toMatchObject({ isHost: true });
  expect(await ana.hears("newPeer")).toMatchObject({ id: again.id, isHost: true });
});
