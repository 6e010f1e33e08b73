/*
 * Tests of the studio's stage: who stands on it and where, what survives breaks, reloads and
 * crashes, and how banners, brands, clips and the chroma key behave. Most of them inject the real
 * services through TestBed and replace the edges, such as the store, the remote, toasts, workers
 * and media playback. Time is mostly passed in as a number of milliseconds, while the brands'
 * tests run on fake timers. The steps within a test build on each other, so their order matters.
 */
import { HttpErrorResponse } from "@angular/common/http";
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { BrandRecord } from "../../../protocol/brand-record.ts";
import { LargeStore } from "../../core/large-store.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { StudioSenders } from "../../room/client/studio-senders.ts";
import { idOf, peer, roomWith } from "../../room/room-fixture.ts";
import { colourTrack } from "../../room/tiles/track-fixture.ts";
import { resizedInShape } from "../screen/placed-box.ts";
import { bannerOnStage, measuredBanner } from "./banner-painting.ts";
import { Background } from "./background.ts";
import { fontsList } from "./banners.ts";
import { BrandRemote } from "./brand-remote.ts";
import { Brands } from "./brands.ts";
import { withoutBackground } from "./chroma-key.ts";
import { Clips } from "./clips.ts";
import { KeptStudio } from "./kept-studio.ts";
import { KeyedVideos } from "./keyed-videos.ts";
import { StageCast } from "./stage-cast.ts";
import { StagePeople } from "./stage-people.ts";
import { StageVideos } from "./stage-videos.ts";
import { wholeStage } from "./studio-frame.ts";
import { newBrandConfig } from "./studio-look.ts";
import { StudioStage } from "./studio-stage.ts";
import { getVideoPosition } from "./video-grid.ts";

/**
 * Places as plain [x, y, width, height] rows, rounded to hundredths so that thirds and ninths can
 * be compared exactly.
 */
const boxes = (count: number, ratio: "16/9" | "4/3" | "1/1" = "16/9") =>
  Array.from({ length: count }, (_, index) => {
    const { x, y, width, height } = getVideoPosition(index, count, ratio);
    return [x, y, width, height].map((length) => Math.round(100 * length) / 100);
  });

describe("places on the stage", () => {
  it("fills it with one person, and puts several into rows that are centred", () => {
    // A square picture takes the full height of 720, which leaves (1280 − 720) / 2 = 280 on either
    // side.
    expect([boxes(1), boxes(1, "1/1")]).toEqual([[[0, 0, 1280, 720]], [[280, 0, 720, 720]]]);
    // Two rows with 8 around each picture: 8 + 344 + 16 + 344 + 8 = 720. The width is 344 × 16 / 9
    // = 611.56, and the third person is centred at (1280 − 611.56) / 2 = 334.22.
    expect(boxes(3)).toEqual([
      [20.44, 8, 611.56, 344],
      [648, 8, 611.56, 344],
      [334.22, 368, 611.56, 344],
    ]);
    // Three above two, each 398.22 × 224. The rows take 2 × 224 + 16 = 464 of the height, so the
    // first begins at (720 − 464) / 2 = 128.
    expect(boxes(5).map(([x, y]) => [x, y])).toEqual([
      [26.67, 128],
      [440.89, 128],
      [855.11, 128],
      [233.78, 368],
      [648, 368],
    ]);
  });

  it("keeps everybody in sight, however many they are", () => {
    const all = [7, 16, 17, 30].flatMap((count) => boxes(count));
    // Collects the offending places instead of a yes or no, so a failure shows which ones they
    // are.
    const outside = all.filter(([x = 0, y = 0, w = 0, h = 0]) => x < 0 || y < 0 || x + w > 1280 || y + h > 720);
    expect(outside).toEqual([]);
  });

  it("resizes a person by any side without another shape, and never inside out", () => {
    const start = { x: 100, y: 100, width: 320, height: 180 };
    const shape = 16 / 9;
    // The side opposite the dragged one stays: the bottom at 280 here, the right side at 420 in
    // the next case. The other length follows from the shape, as 270 × 16 / 9 = 480.
    expect(resizedInShape(start, "n", { x: 0, y: -90 }, shape)).toEqual({ x: 100, y: 10, width: 480, height: 270 });
    expect(resizedInShape(start, "w", { x: 160, y: 0 }, shape)).toEqual({ x: 260, y: 100, width: 160, height: 90 });
    // Dragged far past the opposite side, the width stops at 40. Without a shape the height stays
    // at 180.
    const { width, height } = resizedInShape(start, "e", { x: -900, y: 0 });
    expect([width, height]).toEqual([40, 180]);
    // A corner keeps the shape of the start even when no shape is given.
    const logo = resizedInShape(start, "se", { x: 320, y: 0 });
    expect(logo.width / logo.height).toBeCloseTo(shape);
  });
});

it("an actor who loads the page again has no initials while their camera begins", () => {
  const { room } = roomWith();
  const cast = TestBed.inject(StageCast);
  // Sets who is in the room, lets the cast follow at that time, and tells whether Ana counts as
  // having a picture. Undefined means that she isn't among the members.
  const pictureAt = (now: number, ...people: typeof room.PS_peers) => {
    room.PS_peers = people;
    cast.follow(now);
    return cast.members.get(idOf("Ana"))?.hasPicture;
  };
  TestBed.inject(StagePeople).addPeerVideo(idOf("Ana"));
  expect(pictureAt(0, peer("Ana", { isProducingVideo: true }))).toBe(true);
  expect(pictureAt(1000)).toBeUndefined();
  // She is back without a running camera, yet counts as having a picture for a while. Six seconds
  // later that grace is over.
  expect(pictureAt(2000, peer("Ana"))).toBe(true);
  expect(pictureAt(8000, peer("Ana")), "it doesn't come").toBe(false);
});

it("of a director's pages the one that sends the programme tells whose words are for the audience", async () => {
  const { room, socket } = roomWith("Ana");
  const cast = TestBed.inject(StageCast);
  const sends = vi.spyOn(TestBed.inject(StudioSenders), "sendsProgramme", "get").mockReturnValue(false);
  // Lets the cast follow once in the given role and returns how many times setOnAir has been asked
  // so far, so the numbers add up over the calls.
  const told = async (isSender: boolean) => {
    sends.mockReturnValue(isSender);
    cast.follow(0);
    await Promise.resolve();
    return socket.asked.filter(([name]) => name === "setOnAir").length;
  };
  room.addPeerVideo(idOf("Ana"));
  // The awaits in the list run one after another. A page that doesn't send the programme asks
  // nothing, and one that does asks once, not again while nothing has changed.
  expect([await told(false), await told(true), await told(true)]).toEqual([0, 1, 1]);
  // Losing the role asks nothing, so the count stays at 1. Taking it up again must repeat the
  // request, although the same people are on the stage.
  expect([await told(false), await told(true)], "it has begun again").toEqual([1, 2]);
  expect(socket.asked.at(-1)).toEqual(["setOnAir", { peerIds: [idOf("Ana")] }]);
});

it("tells the director who is off the stage because they have gone", () => {
  const { room } = roomWith();
  const toast = vi.spyOn(ToastService.prototype, "toast").mockReturnValue();
  const [cast, people] = [TestBed.inject(StageCast), TestBed.inject(StagePeople)];
  people.addPeerVideo(idOf("Ana"));
  for (const [now, here] of [
    [0, [peer("Ana")]],
    [1000, []],
    [6000, []],
    [8000, []],
  ] as const) {
    room.PS_peers = [...here];
    // Checked before the cast follows, so each round judges what the earlier ones left. Ana is
    // first missed at 1000 and still has her place after the round at 6000; the one at 8000 takes
    // her off.
    expect([people.placedVideos.length, toast.mock.calls.length]).toEqual([1, 0]);
    cast.follow(now);
  }
  expect(people.placedVideos).toEqual([]);
  expect(toast.mock.lastCall?.[0]).toContain("Ana has left");
});

it("takes off the stage at once whom a host has put out, and nobody else who leaves", () => {
  const { room, tell } = roomWith("Ana", "Bo");
  for (const name of ["Ana", "Bo"]) room.addPeerVideo(idOf(name));
  // Both leave in the same way except for isRemoved. Bo keeps his place, as he might come back.
  tell("peerClosed", { peerId: idOf("Ana"), isRemoved: true });
  tell("peerClosed", { peerId: idOf("Bo") });
  expect(room.placedVideos).toEqual([idOf("Bo")]);
});

it("what was moved keeps its place over a break, also when somebody is added then", () => {
  const { room } = roomWith("Ana", "Bo");
  const videos = TestBed.inject(StageVideos);
  const moved = { peerId: idOf("Ana"), box: { x: 10, y: 20, width: 320, height: 180 }, isKeyed: true };
  videos.restoreVideos([moved], true);
  room.removePeerVideo(idOf("Ana")); // as a web input, which ends with the programme
  videos.restoreVideos([], false);
  videos.restoreVideos([moved], true);
  room.addPeerVideo(idOf("Bo"));
  // Bo joins from the list of placed people. Ana must still have her own box and key afterwards,
  // not a place in a newly laid out grid.
  videos.followPlacedVideos();
  expect(videos.videos).toMatchObject([moved, { peerId: idOf("Bo") }]);
});

it("a studio that ends while it comes back from a reload leaves nobody on the next one's stage", async () => {
  roomWith();
  // Held open by hand, so that the stop surely falls between the beginning of the read and its
  // answer.
  const read = Promise.withResolvers<unknown>();
  vi.spyOn(LargeStore.prototype, "read").mockReturnValue(read.promise);
  const stage = TestBed.inject(StudioStage);
  const started = stage.strartStreamVideo(true);
  stage.stopStreamVideo();
  const videos = [{ peerId: idOf("Ana"), box: wholeStage, isKeyed: false }];
  // The answer comes after the stop and still names Ana. It must be dropped.
  read.resolve({ config: newBrandConfig(), activeBrand: null, videos, isCustom: false, logos: [], banners: [] });
  await started;
  expect(TestBed.inject(StagePeople).placedVideos).toEqual([]);
});

it("a director whose page has crashed finds the stage as it was, with their own picture under their new id", async () => {
  const { room } = roomWith("Ana");
  // A map takes the place of the browser's store, so what is kept under an address can be read
  // again within the test.
  const kept = new Map<string, unknown>();
  vi.spyOn(LargeStore.prototype, "keep").mockImplementation(async (address, state) => void kept.set(address, state));
  vi.spyOn(LargeStore.prototype, "read").mockImplementation(async (address) => kept.get(address));
  const [studio, people] = [TestBed.inject(KeptStudio), TestBed.inject(StagePeople)];
  room._peerId = idOf("me");
  // Nothing has been kept at this point, so the read gives undefined.
  await studio.restoreStudio(0, () => true);
  const videos = ["me", "Ana"].map((name) => ({ peerId: idOf(name), box: wholeStage, isKeyed: false }));
  TestBed.inject(StageVideos).restoreVideos(videos, false);
  studio.keepStudio(2000);
  // Imitates the fresh page: an empty stage, and a new id for the director on the next line. What
  // was kept under the old id must come back under the new one, while Ana's stays.
  people.placedVideos = [];

  room._peerId = idOf("new");
  await studio.restoreStudio(0, () => true);
  expect(people.placedVideos).toEqual([idOf("new"), idOf("Ana")]);
});

describe("banners", () => {
  const banner = {
    text: "Good evening",
    fontSize: 40,
    fontStyle: "Arial",
    x: 5,
    y: 5,
    backgroundColor: "#000000",
    textColor: "#ffffff",
  };

  it("are as large as their text, and never larger than the stage", () => {
    const one = measuredBanner(banner);
    const two = measuredBanner({ ...banner, text: "Good evening\neverybody" });
    // A line takes 48, which is 1.2 times the font size, and 20 are left around the text: 48 + 20
    // = 68, and 96 + 20 = 116. The width is that of the longest line, so the shorter second one
    // doesn't change it.
    expect([one.height, two.height, two.width]).toEqual([68, 116, one.width]);
    // So many lines would need more than 1900, so the box is cut to the stage's 720 and moved up
    // to 0.
    const { box } = bannerOnStage({ ...banner, text: "line\n".repeat(40) }, 1);
    expect([box.y, box.height]).toEqual([0, 720]);
  });

  it("can be written in 32 fonts, in order", () => {
    expect(fontsList).toHaveLength(32);
    // Sorts a copy, since sort would otherwise reorder the very list it is compared with.
    expect([...fontsList].sort((one, other) => one.localeCompare(other))).toEqual(fontsList);
  });
});

describe("brands", () => {
  const saved: string[] = [];
  const brand = (id: number): BrandRecord => ({ id, name: String(id), config: newBrandConfig() });
  let failure: Error | null = null;
  let tries = 0;

  beforeEach(() => {
    vi.useFakeTimers();
    saved.length = 0;
    // Counts every try, then either rejects with the current failure or notes the brand's id and
    // colour. This shows which look went to which brand.
    const updateBrandConfig = ({ id, config }: BrandRecord) => {
      tries++;
      if (failure) return Promise.reject(failure);
      saved.push(`${String(id)} ${config.bgColor}`);
      return Promise.resolve();
    };
    TestBed.configureTestingModule({ providers: [{ provide: BrandRemote, useValue: { updateBrandConfig } }] });
  });
  // Later tests wait in real time and would hang on fake timers.
  afterEach(() => vi.useRealTimers());

  it("keep the last of several changes, also when another one is picked at once, or the platform was away", async () => {
    const [brands, background] = [TestBed.inject(Brands), TestBed.inject(Background)];
    const change = (colour: string) => background.updateBackgroundColor(colour);
    change("#000001"); // no brand is active
    brands.setActiveBrand(brand(1));
    // Three quick changes lead to a single save, with the last colour.
    for (const colour of ["#000002", "#000003", "#000004"]) change(colour);
    await vi.advanceTimersByTimeAsync(1000);
    expect(saved).toEqual(["1 #000004"]);
    change("#000005");
    // Picking another brand doesn't wait for the delay: advancing by 0 is enough, and the colour
    // still goes to brand 1, for which it was chosen.
    brands.setActiveBrand(brand(2));
    await vi.advanceTimersByTimeAsync(0);
    expect(saved.slice(1)).toEqual(["1 #000005"]);

    // An ordinary error is tried again by itself: the save fails within the first second and
    // succeeds in the five after it, without another change.
    failure = new Error("Nobody answers");
    change("#000006");
    await vi.advanceTimersByTimeAsync(1000);
    failure = null;
    await vi.advanceTimersByTimeAsync(5000);
    expect(saved.slice(2)).toEqual(["2 #000006"]);

    tries = 0;
    failure = new HttpErrorResponse({ status: 413 }) as Error;
    change("#000007");
    await vi.advanceTimersByTimeAsync(60_000);
    expect([tries, brands.hasUnsavedLook]).toEqual([1, true]); // no second try, as that would be refused, too
    failure = null;
    // A new change is a new reason to try, and its success clears the unsaved state.
    change("#000008");
    await vi.advanceTimersByTimeAsync(1000);
    expect([saved.at(-1), brands.hasUnsavedLook]).toEqual(["2 #000008", false]);
  });

  it("are saved again after a reload only if their last change was missing", async () => {
    const brands = TestBed.inject(Brands);
    brands.setActiveBrand(brand(1));
    // A brand that has just been picked counts as saved, as its look is the one it came with.
    expect(brands.isBrandSaved).toBe(true);
    TestBed.inject(Background).updateBackgroundColor("#000001");
    expect(brands.isBrandSaved).toBe(false);
    await vi.advanceTimersByTimeAsync(1000);
    expect([saved.length, brands.isBrandSaved]).toEqual([1, true]);
    // One save has happened so far. Restoring as saved adds none, and restoring as unsaved adds
    // the second.
    for (const [isSaved, saves] of [
      [true, 1],
      [false, 2],
    ] as const) {
      brands.restoreBrand(newBrandConfig(), brand(1), isSaved);
      await vi.advanceTimersByTimeAsync(1000);
      expect([saved.length, brands.isBrandSaved]).toEqual([saves, true]);
    }
  });

  it("are there once though the first answer was lost, with the look of the last try", async () => {
    // Drops the fake remote of beforeEach, so that the real one is injected and its methods can be
    // spied on.
    TestBed.resetTestingModule();
    const [remote, brands] = [TestBed.inject(BrandRemote), TestBed.inject(Brands)];
    const create = vi.spyOn(remote, "createBrand").mockRejectedValueOnce(new RoomError("No answer", "NO_ANSWER"));
    create.mockResolvedValue({ id: 3, name: "Dark" });
    const update = vi.spyOn(remote, "updateBrandConfig").mockResolvedValue({ id: 3, name: "Dark" });
    await expect(brands.saveBrand("Dark")).rejects.toThrow("No answer");
    TestBed.inject(Background).updateBackgroundColor("#000009");
    await brands.saveBrand("Dark");
    // The second try repeats the first one's arguments exactly, although the colour has changed in
    // between. The newer look then follows in one update of the brand that the answer names.
    expect(create.mock.lastCall).toEqual(create.mock.calls[0]);
    expect(update).toHaveBeenCalledOnce();
    expect(update.mock.lastCall?.[0]).toMatchObject({ id: 3, config: { bgColor: "#000009" } });
  });
});

it("a clip whose file breaks off gives the stage back to the people", () => {
  const toast = vi.spyOn(ToastService.prototype, "toast").mockReturnValue();
  vi.spyOn(HTMLMediaElement.prototype, "play").mockResolvedValue();
  const clips = TestBed.inject(Clips);
  clips.addVideoToPreparedList(new File([], "goal.mp4", { type: "video/mp4" }));
  // The first clip has the id 1. The file is empty and play is mocked, so the events sent below
  // are what moves the clip on.
  clips.addVideoClipToStream(1);
  const player = document.querySelector("body > video");
  player?.dispatchEvent(new Event("playing"));
  expect(clips.isVideoClipPlaying).toBe(true);
  player?.dispatchEvent(new Event("error"));
  expect([clips.isVideoClipPlaying, clips.hasVideoClip, player?.isConnected]).toEqual([false, false, false]);
  expect(toast).toHaveBeenCalledOnce();
});

it("clips stay prepared over a break, until the room is left", () => {
  vi.spyOn(HTMLMediaElement.prototype, "play").mockResolvedValue();
  const [clips, stage] = [TestBed.inject(Clips), TestBed.inject(StudioStage)];
  clips.addVideoToPreparedList(new File([], "goal.mp4", { type: "video/mp4" }));
  // A read that never settles keeps any restored state out of this test.
  vi.spyOn(LargeStore.prototype, "read").mockReturnValue(new Promise(() => {}));
  void stage.strartStreamVideo(true);
  clips.addVideoClipToStream(1);
  stage.stopStreamVideo();
  // The break takes the clip out of the stream but leaves it in the list, no longer marked as
  // added.
  expect([clips.hasVideoClip, clips.preparedVideoList]).toMatchObject([false, [{ name: "goal.mp4", isAdded: false }]]);
  TestBed.inject(StagePeople).forget();
  expect(clips.preparedVideoList).toEqual([]);
});

describe("the chroma key", () => {
  it("is for those who come from now on, also if they come back at once", () => {
    const [people, videos] = [TestBed.inject(StagePeople), TestBed.inject(StageVideos)];
    // Removes and adds Ana before the videos follow once, so they never see a list without her.
    // She must count as a newcomer all the same, and now stands behind Ben.
    const comeBack = () => {
      people.removePeerVideo("ana");
      people.addPeerVideo("ana");
      videos.followPlacedVideos();
      return videos.videos.map(({ isKeyed }) => isKeyed);
    };
    people.addPeerVideo("ana");
    people.addPeerVideo("ben");
    videos.followPlacedVideos();
    TestBed.inject(KeyedVideos).toggleChromakeyFilter();
    expect(comeBack()).toEqual([false, true]);
    TestBed.inject(KeyedVideos).toggleChromakeyFilter();
    expect(comeBack()).toEqual([false, false]);
  });

  it("gives way to the camera's own picture when it fails later, and says so", async () => {
    // Answers the first message with a start and at once with a failure, so the failure arrives
    // after the key has begun to work.
    const script = `onmessage = () => [{ started: true }, { failure: "lost" }].forEach((answer) => postMessage(answer))`;
    class FailingWorker extends Worker {
      constructor() {
        super(URL.createObjectURL(new Blob([script])));
      }
    }
    vi.stubGlobal("Worker", FailingWorker);
    const toast = vi.spyOn(TestBed.inject(ToastService), "toast");
    const [keyed, camera] = [TestBed.inject(KeyedVideos), colourTrack("green")];
    expect(keyed.keyedTrack("ana", camera)).toBeNull();
    // The worker is created during the call above, so the stub isn't needed any longer.
    vi.unstubAllGlobals();
    // The answers come as messages, hence the polling. Asking again with the same name and track
    // gives the known state and starts no further worker.
    await expect.poll(() => keyed.keyedTrack("ana", camera)).toBe(camera);
    expect(toast).toHaveBeenCalledOnce();
    keyed.keepKeyed(new Set());
    camera.stop();
  });

  // The order matters: the two greens come first, and the expectations below go by position.
  const colours = { screen: [0, 177, 64], pureGreen: [0, 255, 0], grey: [128, 128, 128], skin: [224, 172, 140] };

  it.each(["RGBA", "I420"] as const)("takes away green and leaves people alone: %s", async (format) => {
    const names = Object.keys(colours) as (keyof typeof colours)[];
    const canvas = new OffscreenCanvas(16 * names.length, 16);
    const context = canvas.getContext("2d");
    for (const [index, name] of names.entries()) {
      if (context) context.fillStyle = `rgb(${colours[name].join()})`;
      context?.fillRect(16 * index, 0, 16, 16);
    }
    // The timestamp is there to be found again on the keyed frame.
    const drawn = new VideoFrame(canvas, { timestamp: 7 });
    const frame = format === "RGBA" ? drawn : inPlanes(canvas);
    const keyed = await withoutBackground(frame);
    expect(keyed.timestamp).toBe(7);
    const shown = new OffscreenCanvas(canvas.width, 16).getContext("2d");
    shown?.drawImage(keyed, 0, 0);
    // The opacity in the middle of each square, at x = 8, 24, 40 and 56, far from edges where
    // neighbouring colours may mix.
    const seen = names.map((_, index) => shown?.getImageData(16 * index + 8, 8, 1, 1).data[3] ?? 0);
    expect(seen.map((alpha) => alpha > 250)).toEqual([false, false, true, true]);
    // A missing value counts as 255, so it fails here instead of passing as transparent.
    expect(Math.max(seen[0] ?? 255, seen[1] ?? 255)).toBeLessThan(10);
    // Frames hold on to media memory until they are closed. For RGBA two of these are the same
    // frame, and closing it twice does no harm.
    for (const one of [drawn, frame, keyed]) one.close();
  });
});

/** A canvas' picture in the form in which cameras send theirs. */
function inPlanes(canvas: OffscreenCanvas) {
  const { width, height } = canvas;
  const pixels = canvas.getContext("2d")?.getImageData(0, 0, width, height).data ?? new Uint8ClampedArray();
  // One byte of brightness for each pixel and two colour planes of a quarter that size: 1024 + 256
  // + 256 for 64 × 16. Width and height must be even.
  const bytes = new Uint8Array(1.5 * width * height);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      const [red = 0, green = 0, blue = 0] = pixels.subarray(4 * (y * width + x));
      // Pure green gives 0.587 × 255 = 149.7, stored as 149 because the array cuts off fractions.
      bytes[y * width + x] = 0.299 * red + 0.587 * green + 0.114 * blue;
      // Four neighbouring pixels share one colour byte, and the last one written stays. That is
      // exact here, as the squares are of one colour and begin at even places.
      const at = width * height + (y >> 1) * (width / 2) + (x >> 1);
      bytes[at] = 128 - 0.1687 * red - 0.3313 * green + 0.5 * blue;
      // The second colour plane begins a quarter of the pixel count after the first. Pure green
      // gives 43 in the first and 21 in this one.
      bytes[at + (width * height) / 4] = 128 + 0.5 * red - 0.4187 * green - 0.0813 * blue;
    }
  return new VideoFrame(bytes, { format: "I420", codedWidth: width, codedHeight: height, timestamp: 7 });
}
