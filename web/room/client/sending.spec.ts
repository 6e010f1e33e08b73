import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { RoomError } from "../../core/rest/remote.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { SharedFilm } from "../../watchparty/live/shared-film.ts";
import { BackgroundPipeline } from "../background/background-pipeline.ts";
import { refusal, roomWith } from "../room-fixture.ts";
import { Microphone } from "./microphone.ts";
import { OwnBackground } from "./own-background.ts";
import { Presentation } from "./presentation.ts";
import { Producers } from "./producers.ts";
import { ScreenCapture } from "./screen-capture.ts";
import { ScreenShare } from "./screen-share.ts";
import { StudioSenders } from "./studio-senders.ts";

const producer = () => {
  const state = {
    id: "p",
    paused: false,
    closed: false,
    on: () => {},
    emit: () => {},
    pause: () => {},
    resume: () => {},
    close: () => {},
    observer: { once: () => {} },
  };
  state.pause = () => void (state.paused = true);
  state.resume = () => void (state.paused = false);
  state.close = () => void (state.closed = true);
  return state as never as NonNullable<ReturnType<typeof roomWith>["room"]["_micProducer"]>;
};

const voice = () => new AudioContext().createMediaStreamDestination().stream.getAudioTracks()[0] as MediaStreamTrack;
const picture = () => document.createElement("canvas").captureStream();

/** A room that takes my voice. My microphone opens when the test says so. */
function withMicrophone() {
  const inRoom = roomWith();
  const { room } = inRoom;
  const track = voice();
  let open = () => {};
  vi.spyOn(TestBed.inject(Microphone), "openMicrophone").mockReturnValue(
    new Promise((opened) => (open = () => opened(track))),
  );
  const producers = TestBed.inject(Producers);
  vi.spyOn(producers, "canSend").mockReturnValue(true);
  const sent = vi.spyOn(producers, "send").mockImplementation(() => Promise.resolve(producer() as never));
  return { ...inRoom, sent, open: () => open(), isHeard: () => room._micProducer?.paused === false };
}

it("stays silent when it is muted while the microphone is still being opened, by me or by the host", async () => {
  for (const mute of [
    ({ room }: ReturnType<typeof withMicrophone>) => room.muteMic(),
    ({ tell }: ReturnType<typeof withMicrophone>) => Promise.resolve(tell("mutePeer")),
  ]) {
    const inRoom = withMicrophone();
    const { room, me, open, isHeard } = inRoom;
    const opening = room.enableMic();
    await mute(inRoom);
    open();
    await opening;
    expect([isHeard(), room.ME_audioUnmute, me.micInProgress]).toEqual([false, false, false]);
    TestBed.resetTestingModule();
  }
});

it("is on from inside where a permission was still asked for when the connection was lost", async () => {
  const { room, sent, open, isHeard } = withMicrophone();
  const opening = room.enableMic();
  room.status = "reconnecting";
  room.closeAndClear();
  void room.enableMic();
  open();
  await opening;
  expect([isHeard(), sent.mock.calls.length]).toEqual([true, 1]);
});

it("goes on with the same microphone when a lost line is back, and with none that is muted", async () => {
  const { room, sent, open, isHeard } = withMicrophone();
  open();
  await room.enableMic();
  const microphone = room.ME_audioTrack;
  room.status = "reconnecting";
  room.closeAndClear();
  expect([microphone?.readyState, room.ME_audioUnmute]).toEqual(["live", false]);
  await room.enableMic();
  expect([isHeard(), sent.mock.lastCall?.[0]]).toEqual([true, microphone]);
  await room.muteMic();
  room.closeAndClear();
  expect(microphone?.readyState).toBe("ended");
});

it("is off for everybody while a phone takes the microphone away, and is opened anew by a press", async () => {
  const { room, socket, open, isHeard } = withMicrophone();
  open();
  await room.enableMic();
  const microphone = room.ME_audioTrack as MediaStreamTrack;
  const become = (muted: boolean, track = microphone) => {
    Object.defineProperty(track, "muted", { value: muted, configurable: true });
    track.dispatchEvent(new Event(muted ? "mute" : "unmute"));
  };
  const asked = () => socket.asked.map(([name]) => name).filter((name) => name.endsWith("Producer"));
  become(true);
  become(false); // for a moment
  become(true);
  await expect.poll(asked, { timeout: 3000 }).toEqual(["pauseProducer"]);
  expect([isHeard(), room.ownMicrophone.isOn]).toEqual([false, false]);
  become(false);
  await expect.poll(isHeard).toBe(true);
  expect(room.ownMicrophone.isOn).toBe(true);

  become(true);
  await expect.poll(() => room.ownMicrophone.isOn, { timeout: 3000 }).toBe(false);
  const next = voice();
  vi.spyOn(TestBed.inject(Microphone), "openMicrophone").mockResolvedValue(next);
  room._micProducer = Object.assign(room._micProducer as object, { replaceTrack: () => Promise.resolve() }) as never;
  await room.unmuteMic();
  expect([isHeard(), room.ME_audioTrack, microphone.readyState]).toEqual([true, next, "ended"]);

  const problem = () => room.ownMicrophone.problem;
  expect(problem(), "a call explains itself").toBe("");
  become(true, next);
  await expect.poll(problem, { timeout: 3000 }).toBe("Your system has muted your microphone. Switch it on there.");
  become(false, next);
  await expect.poll(isHeard).toBe(true);
  expect(problem()).toBe("");
});

it("goes on turning a camera on while the settings close", async () => {
  const { room } = roomWith();
  const producers = TestBed.inject(Producers);
  vi.spyOn(producers, "canSend").mockReturnValue(true);
  vi.spyOn(producers, "send").mockResolvedValue({ ...producer(), replaceTrack: () => Promise.resolve() } as never);
  const opened = Promise.withResolvers<MediaStream>();
  const open = vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(() => Promise.resolve(picture()));
  open.mockReturnValueOnce(opened.promise);
  const opening = room.enableWebcam();
  await room.disableWebcam(true);
  opened.resolve(picture());
  await opening;
  expect([room.ME_videoVisible, room.ownCamera.isWanted]).toEqual([true, true]);
});

it("sends a camera anew that is larger on the stage, in more sizes", async () => {
  const { room } = roomWith();
  const producers = TestBed.inject(Producers);
  vi.spyOn(producers, "canSend").mockReturnValue(true);
  const made: { closed: boolean }[] = [];
  const send = vi.spyOn(producers, "send").mockImplementation(() => {
    const one = Object.assign(producer(), { replaceTrack: () => Promise.resolve() });
    made.push(one);
    return Promise.resolve(one as never);
  });
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation((asked) => {
    const { width } = asked?.video as { width?: { ideal: number } };
    const size = width?.ideal === 1280 ? { width: 1280, height: 720 } : { width: 640, height: 360 };
    const stream = picture();
    for (const track of stream.getVideoTracks()) vi.spyOn(track, "getSettings").mockReturnValue(size);
    return Promise.resolve(stream);
  });
  await room.enableWebcam();
  await room.switchToPresentationProfile();
  await room.switchToNormalProfile();
  expect(send.mock.calls.map(([, , options]) => options?.encodings?.length)).toEqual([2, 3]);
  expect([made.map(({ closed }) => closed), room.ME_videoVisible]).toEqual([[true, false], true]);

  const [changed] = picture().getVideoTracks(); // doesn't tell the camera's size yet
  const background = { track: changed, failure: new Promise(() => {}), stop: () => {} };
  vi.spyOn(BackgroundPipeline, "start").mockResolvedValue(background as never);
  await room.changeBackground({ blur: 5 });
  expect([room.ME_videoTrack, send.mock.calls.length]).toEqual([changed, 2]);
});

it("leaves a camera open that has the wanted size already", async () => {
  const { room } = roomWith();
  const producers = TestBed.inject(Producers);
  vi.spyOn(producers, "canSend").mockReturnValue(true);
  vi.spyOn(producers, "send").mockResolvedValue({ ...producer(), replaceTrack: () => Promise.resolve() } as never);
  const open = vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(() => Promise.resolve(picture()));
  await room.enableWebcam();
  for (let tile = 0; tile < 3; tile++) await room.switchToPresentationProfile();
  expect(open).toHaveBeenCalledTimes(2);
});

it.each([true, false])("starts with the background that was chosen last, if any (%s)", async (isAny) => {
  roomWith();
  const own = TestBed.inject(OwnBackground);
  const [started, loaded] = [Promise.withResolvers<BackgroundPipeline>(), Promise.withResolvers<void>()];
  const setEffect = vi.fn(() => loaded.promise);
  const background = { setEffect, stop: vi.fn() } as never as BackgroundPipeline;
  vi.spyOn(BackgroundPipeline, "start").mockReturnValue(started.promise);
  await own.chooseEffect({ blur: 5 }, null);
  const starting = own.startBehind(picture().getVideoTracks()[0] as MediaStreamTrack, true);
  await own.chooseEffect({ picture: "beach" }, null);
  started.resolve(background);
  await expect.poll(() => setEffect.mock.calls.length).toBe(1);
  if (isAny) await own.chooseEffect({ blur: 10 }, null);
  else own.bIsVBEnable = false;
  loaded.resolve();
  expect(await starting).toBe(isAny ? background : null);
  if (isAny) expect(setEffect).toHaveBeenLastCalledWith({ blur: 10 });
});

it("ends a background whose next picture can't be loaded", async () => {
  roomWith();
  const own = TestBed.inject(OwnBackground);
  const background = { setEffect: () => Promise.reject(new Error("No picture")), stop: vi.fn() };
  await own.chooseEffect({ blur: 5 }, null);
  vi.spyOn(BackgroundPipeline, "start").mockImplementation(async () => {
    await own.chooseEffect({ picture: "beach" }, null);
    return background as never;
  });
  expect(await own.startBehind(picture().getVideoTracks()[0] as MediaStreamTrack, true)).toBeNull();
  expect(background.stop).toHaveBeenCalled();
});

it("leaves a camera off that the room switches off as its first picture leaves", async () => {
  const { room } = roomWith();
  const producers = TestBed.inject(Producers);
  vi.spyOn(producers, "canSend").mockReturnValue(true);
  const replaced = Promise.withResolvers<void>();
  const replaceTrack = vi.fn(() => replaced.promise);
  vi.spyOn(producers, "send").mockResolvedValue({ ...producer(), replaceTrack } as never);
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(() => Promise.resolve(picture()));
  const opening = room.enableWebcam();
  await expect.poll(() => replaceTrack.mock.calls.length).toBe(1);
  await room.disableWebcam();
  replaced.resolve();
  await opening;
  expect([room.ME_videoVisible, room.ownCamera.isWanted, room.ME_videoTrack]).toEqual([false, false, null]);
});

it("silences me here whatever the room says, and lets me speak only when it agrees", async () => {
  const { room, socket, open, isHeard } = withMicrophone();
  open();
  await room.enableMic();
  expect(isHeard()).toBe(true);
  socket.answers.pauseProducer = socket.answers.resumeProducer = refusal;
  await expect(room.muteMic()).rejects.toBe(refusal);
  expect([isHeard(), room.ME_audioUnmute, room.ME_me?.micInProgress]).toEqual([false, false, false]);
  await room.unmuteMic();
  expect([isHeard(), room.ME_audioUnmute, room.ownMicrophone.problem]).toEqual([
    false,
    false,
    "Your microphone could not be turned on: Not now",
  ]);

  delete socket.answers.resumeProducer;
  for (const isOnAgain of [false, true]) {
    const unmuting = room.unmuteMic();
    const muting = expect(room.muteMic()).rejects.toBe(refusal);
    if (isOnAgain) void room.unmuteMic();
    await Promise.all([unmuting, muting]); // the last press counts
    expect([isHeard(), room.ME_audioUnmute]).toEqual([isOnAgain, isOnAgain]);
  }
  expect(socket.asked.at(-1)?.[0], "the room has the last word too").toBe("resumeProducer");
});

it.each([
  {
    what: "a film",
    begin: () => TestBed.inject(SharedFilm).showFilm(picture()),
    end: () => TestBed.inject(SharedFilm).endFilm(),
  },
  {
    what: "a screen on the stage",
    begin: () => TestBed.inject(Presentation).enablePresentation(),
    end: () => TestBed.inject(Presentation).disablePresentation(),
  },
  {
    what: "a studio's programme",
    begin: () => TestBed.inject(StudioSenders).shareStudioScreen(picture().getVideoTracks()[0] as MediaStreamTrack),
    end: () => TestBed.inject(StudioSenders).endStudioProgramme(),
  },
])("ends $what for everybody also when it is ended before the room has it", async ({ begin, end }) => {
  const { room, socket } = roomWith();
  vi.spyOn(TestBed.inject(Producers), "canSend").mockReturnValue(true);
  vi.spyOn(TestBed.inject(ScreenCapture), "choose").mockResolvedValue(picture());
  const produced = Promise.withResolvers<unknown>();
  const produce = vi.fn(() => produced.promise);
  room._sendTransport = { produce } as never;
  const begun = begin();
  await expect.poll(() => produce.mock.calls.length).toBe(1);
  await end();
  produced.resolve(producer());
  await begun;
  expect(socket.asked).toContainEqual(["closeProducer", { producerId: "p" }]);
  expect([room.ME_presentationVideoTrack, room.ME_shareState]).toEqual([null, false]);
});

it("leaves the air to another page that sends a programme, without a word", async () => {
  const { room } = roomWith();
  const toast = vi.spyOn(ToastService.prototype, "toast").mockReturnValue();
  vi.spyOn(TestBed.inject(Producers), "canSend").mockReturnValue(true);
  const produce = vi.fn(() =>
    Promise.reject<unknown>(new RoomError("Hanna is presenting already.", "PRESENTATION_RUNNING")),
  );
  room._sendTransport = { produce } as never;
  const [programme] = picture().getVideoTracks() as [MediaStreamTrack];
  expect([await room.shareStudioScreen(programme), room.sendsProgramme]).toEqual([false, false]);
  expect(toast).not.toHaveBeenCalled();
  produce.mockResolvedValue(producer());
  expect([await room.shareStudioScreen(programme), room.sendsProgramme]).toEqual([true, true]);
});

it("sends the studio's picture that holds by now when the former one has failed on its way out", async () => {
  const { room } = roomWith();
  vi.spyOn(TestBed.inject(Producers), "canSend").mockReturnValue(true);
  const produced = Promise.withResolvers<unknown>();
  const produce = vi.fn(() => produced.promise);
  room._sendTransport = { produce } as never;
  const [failed, next] = [picture(), picture()].flatMap((stream) => stream.getVideoTracks());
  const clone = vi.spyOn(next as MediaStreamTrack, "clone");
  const begun = room.shareStudioScreen(failed as MediaStreamTrack);
  await expect.poll(() => produce.mock.calls.length).toBe(1);
  await room.shareStudioScreen(next as MediaStreamTrack);
  const replaceTrack = vi.fn(() => Promise.resolve());
  produced.resolve(Object.assign(producer(), { replaceTrack }));
  await begun;
  expect(replaceTrack).toHaveBeenCalledExactlyOnceWith({ track: clone.mock.results[0]?.value as unknown });
});

it.each([
  { what: "a film", kind: "watchPartyVideo", begin: () => TestBed.inject(SharedFilm).showFilm(picture()) },
  { what: "a screen", kind: "shareScreen", begin: () => TestBed.inject(ScreenShare).enableShare() },
  {
    what: "a screen on the stage",
    kind: "presentationVideo",
    begin: () => TestBed.inject(Presentation).enablePresentation(),
  },
])("sends $what from inside again whose connection was lost before the room had it", async ({ kind, begin }) => {
  const { room } = roomWith();
  const toast = vi.spyOn(room.activity, "toast");
  vi.spyOn(TestBed.inject(Producers), "canSend").mockReturnValue(true);
  const chosen = picture();
  vi.spyOn(TestBed.inject(ScreenCapture), "choose").mockResolvedValue(chosen);
  const produced = Promise.withResolvers<unknown>();
  const produce = vi.fn((_: { appData: object }) => produced.promise);
  room._sendTransport = { produce } as never;
  const begun = begin();
  await expect.poll(() => produce.mock.calls.length).toBe(1);
  room.keepShare();
  room.keepPresentation();
  room.closeAndClear();
  produced.reject(new Error("queue stopped"));
  await begun;

  produce.mockResolvedValue(producer());
  room._sendTransport = { produce } as never;
  room.entered.next();
  await Promise.all([room.resumeShare(), room.resumePresentation()]);
  expect(produce.mock.calls.map(([{ appData }]) => appData)).toEqual([{ sourceType: kind }, { sourceType: kind }]);
  expect(toast).not.toHaveBeenCalled();
});

it("leaves another's presentation in sight when mine is refused, and nothing of mine shared", async () => {
  const { room } = roomWith();
  vi.spyOn(TestBed.inject(Producers), "canSend").mockReturnValue(true);
  const mine = new MediaStream([...picture().getTracks(), voice()]);
  vi.spyOn(TestBed.inject(ScreenCapture), "choose").mockResolvedValue(mine);
  const [theirs = null] = picture().getTracks();
  room.ME_presentationVideoTrack = theirs;
  room._sendTransport = { produce: () => Promise.reject(refusal) } as never;
  await room.enablePresentation();
  await room.refusePresentedFile();
  expect(room.ME_presentationVideoTrack).toBe(theirs);
  expect(mine.getTracks().map(({ readyState }) => readyState)).toEqual(["ended", "ended"]);
});

it("ends my song where somebody else sings by the time the connection is back", async () => {
  const { room } = roomWith();
  const toast = vi.spyOn(room.activity, "toast");
  vi.spyOn(TestBed.inject(Producers), "canSend").mockReturnValue(true);
  vi.spyOn(TestBed.inject(ScreenCapture), "choose").mockResolvedValue(picture());
  room._sendTransport = { produce: () => Promise.resolve(producer()) } as never;
  await room.enablePresentation();
  room.presentedFile = "song.mp4";
  room.keepPresentation();
  room.closeAndClear();
  room._sendTransport = { produce: () => Promise.reject(refusal) } as never;
  await room.resumePresentation();
  expect(room.presentedFile).toBeNull();
  expect(toast.mock.calls).toEqual([["Not now", expect.anything(), expect.anything()]]);
});

it("has no file left that could play to everybody by itself when its film is refused", async () => {
  const { room } = roomWith();
  vi.spyOn(TestBed.inject(Producers), "canSend").mockReturnValue(true);
  room._sendTransport = { produce: () => Promise.reject(refusal) } as never;
  room.filmFile = "film.mp4";
  await room.showFilm(picture());
  expect(room.filmFile).toBeNull();
});

it("sends sound where the system does while the chosen speaker is gone", async () => {
  const { room } = roomWith();
  const speaker = (deviceId: string) => ({ kind: "audiooutput", deviceId, label: deviceId }) as MediaDeviceInfo;
  const known = vi.spyOn(navigator.mediaDevices, "enumerateDevices");
  room.selectedSpeakerDeviceId = "headset";
  for (const [there, heard] of [
    [["default", "headset"], "headset"],
    [["default"], "default"],
    [["default", "headset"], "headset"],
  ] as const) {
    known.mockResolvedValue(there.map(speaker));
    await room._updateDevices();
    expect(room.selectedSpeaker?.deviceId).toBe(heard);
  }
});

it("turns the camera off here whatever the room says, so that it can be turned on again", async () => {
  const { room, socket } = roomWith();
  const camera = (room._webcamProducer = producer());
  room.ME_videoVisible = true;
  socket.answers.closeProducer = refusal;
  await expect(room.disableWebcam()).rejects.toBe(refusal);
  expect([camera.closed, room._webcamProducer, room.ME_videoVisible]).toEqual([true, null, false]);
});

it("goes on with the former camera when another one can't be opened, and shows it as chosen", async () => {
  const { room } = roomWith();
  const device = (deviceId: string) => [deviceId, { deviceId, kind: "videoinput", label: deviceId }] as const;
  room._webcams = new Map([device("good"), device("bad")]) as never;
  const open = vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(async () => {
    const camera = picture();
    for (const track of camera.getVideoTracks()) track.getSettings = () => ({ deviceId: "good" });
    return Promise.resolve(camera);
  });
  room.selectedWebcamDeviceId = "good";
  await room.InitWebcam();
  room.selectedWebcamDeviceId = "bad";
  open.mockRejectedValueOnce(new DOMException("", "NotReadableError"));
  await room.changeWebcamDevice();
  expect([room.selectedWebcamDeviceId, room.webcamTrack?.readyState]).toEqual(["good", "live"]);
});

it("turns the camera off when its background fails later, and says so", async () => {
  const { room } = roomWith();
  const toast = vi.spyOn(room.activity, "toast");
  const failure = Promise.withResolvers<Error>();
  const [changed] = picture().getVideoTracks();
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(() => Promise.resolve(picture()));
  const background = { track: changed, failure: failure.promise, stop: () => changed?.stop() };
  vi.spyOn(BackgroundPipeline, "start").mockResolvedValue(background as never);
  await room.changeBackground({ blur: 5 });
  await room.InitWebcam();
  const [camera, sent] = [room.webcamTrack, (room._webcamProducer = producer())];
  expect(room._realStream?.getVideoTracks()).toEqual([changed]);
  failure.resolve(new Error("The picture is lost"));
  await expect.poll(() => [sent.closed, camera?.readyState]).toEqual([true, "ended"]);
  expect(toast).toHaveBeenCalledOnce();
});

it("leaves the camera off that was turned off while another one was looked for", async () => {
  const { room } = roomWith();
  const open = vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(() => Promise.resolve(picture()));
  await room.InitWebcam();
  const looked = Promise.withResolvers<MediaDeviceInfo[]>();
  const look = vi.spyOn(navigator.mediaDevices, "enumerateDevices").mockReturnValue(looked.promise);
  open.mockClear();
  look.mockClear();
  room.webcamTrack?.dispatchEvent(new Event("ended"));
  expect(look).toHaveBeenCalledOnce();
  await room.disableWebcam();
  looked.resolve([{ kind: "videoinput", deviceId: "other", label: "Other" } as MediaDeviceInfo]);
  await expect.poll(() => room._webcams.size).toBe(1);
  expect([open.mock.calls.length, room.webcamTrack]).toEqual([0, null]);
});

it("closes a camera that opens when nobody wants it any more, and tells nobody of it", async () => {
  const { room } = roomWith();
  const [opened, toast] = [Promise.withResolvers<MediaStream>(), vi.spyOn(room.activity, "toast")];
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockReturnValue(opened.promise);
  const opening = room.InitWebcam();
  await room.disableWebcam(true);
  const camera = picture();
  opened.resolve(camera);
  await opening;
  expect([camera.getVideoTracks()[0]?.readyState, room.webcamTrack]).toEqual(["ended", null]);
  expect(toast).not.toHaveBeenCalled();
});

it("goes on with the microphone that was chosen last, whichever opens first", async () => {
  const { room } = roomWith();
  const replaceTrack = vi.fn((_: { track: MediaStreamTrack }) => Promise.resolve());
  Object.assign(room, { ME_audioTrack: voice(), ME_audioUnmute: true, initialMicStatus: true });
  room._micProducer = { ...producer(), replaceTrack } as never;
  const tracks = [voice(), voice()];
  const opened = tracks.map(() => Promise.withResolvers<MediaStreamTrack>());
  const open = vi.spyOn(TestBed.inject(Microphone), "openMicrophone");
  for (const { promise } of opened) open.mockReturnValueOnce(promise);
  const changes = [room.changeMicDevice(), room.changeMicDevice()];
  opened[1]?.resolve(tracks[1] as MediaStreamTrack);
  opened[0]?.resolve(tracks[0] as MediaStreamTrack);
  await Promise.all(changes);
  expect(room.ME_audioTrack).toBe(tracks[1]);
  expect([replaceTrack.mock.calls.length, tracks[0]?.readyState]).toEqual([1, "ended"]);
});

it.each([
  ["goes on with the former microphone, which is the chosen one", "live", ["good", true]],
  ["is seen to be silent after the former microphone was unplugged", "ended", ["bad", false]],
] as const)("%s, when another one can't be opened", async (_, readyState, expected) => {
  const { room } = roomWith();
  room._micProducer = producer();
  room.ME_audioTrack = { readyState, getSettings: () => ({ deviceId: "good" }), stop: () => {} } as never;
  room.ME_audioUnmute = room.ownMicrophone.isWanted = true;
  room.selectedMicDeviceId = "bad";
  vi.spyOn(TestBed.inject(Microphone), "openMicrophone").mockRejectedValue(new DOMException("", "NotReadableError"));
  await room.changeMicDevice();
  expect([room.selectedMicDeviceId, room.ME_audioUnmute]).toEqual(expected);
});

it("has nothing to do for a preview that isn't there", async () => {
  await expect(roomWith().room.disableWebcam(true)).resolves.toBeUndefined();
});

it("silences me when the host says so, once", () => {
  const { room, tell } = roomWith();
  const toast = vi.spyOn(room.activity, "toast");
  tell("mutePeer");
  tell("mutePeer");
  expect(room.ME_me?.isMutedByHost).toBe(true);
  expect(toast).toHaveBeenCalledOnce();
});
