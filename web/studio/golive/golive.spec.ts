/*
 * Tests the streaming code, from its pure rules up to whole streams. The first part checks exact
 * figures: presets, boxes on the stage, SDP, addresses and labels. The later tests take
 * LiveStream, StageSources and their neighbours from TestBed, and replace the network, the desktop
 * bridge or the picture with mocks where they need to. Time is often made by hand, through
 * adaptQuality, secondPassed or fake timers, so that minutes pass at once. The bridge in
 * window.vimo is shared by the whole page, so the tests that set it also clear it.
 */
import { TestBed } from "@angular/core/testing";
import { describe, expect, it, vi } from "vitest";
import type { DesktopBridge } from "../../../protocol/bridge.ts";
import { AppState } from "../../core/app-state.ts";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { RoomSession } from "../../room/client/session.ts";
import { roomWith } from "../../room/room-fixture.ts";
import { ShownScene } from "../mix/shown-scene.ts";
import { AutomaticQuality, type Observation } from "./automatic-quality.ts";
import { Composition } from "./composition.ts";
import { placeOverlayBox } from "./image-overlays.ts";
import { LiveState } from "./live-state.ts";
import { LiveStream } from "./live-stream.ts";
import {
  betterPreset,
  cheaperPreset,
  pickAutoPreset,
  presetOf,
  type QualityPreset,
  QUALITY_PRESETS,
} from "./quality.ts";
import { destinationOf, reasonOfEncoder, rtmpInputFormat, RtmpStreamer } from "./rtmp-streamer.ts";
import { type CompositorSource, layOutStage } from "./stage-layout.ts";
import { SavedEndpoints } from "./saved-endpoints.ts";
import { StageSources } from "./stage-sources.ts";
import { elapsedLabel, sentLabel, uploadLabel } from "./stream-labels.ts";
import { colorFor, initials } from "./tile-pictures.ts";
import { TestClip } from "./test-clip.ts";
import { WhipPublisher } from "./whip-publisher.ts";
import { preferredCodecs, WHIP_DEFAULTS, withBitrateHints } from "./whip-sdp.ts";

const preset = (id: string) => presetOf(id) as QualityPreset;

describe("quality", () => {
  it("goes up and down by what each preset costs, not by their order", () => {
    const ids = QUALITY_PRESETS.map(({ id }) => id);
    // The answers stand in the order of QUALITY_PRESETS. Up and down don't mirror each other:
    // 1440p30 rises to 1080p60, yet the last two presets both come down to 1080p30. The undefined
    // entries are the ends of the ladder.
    expect(ids.map((id) => betterPreset(preset(id))?.id)).toEqual([
      "720p60",
      "1080p30",
      "1440p30",
      undefined,
      "1080p60",
    ]);
    expect(ids.map((id) => cheaperPreset(preset(id))?.id)).toEqual([
      undefined,
      "720p30",
      "720p60",
      "1080p30",
      "1080p30",
    ]);
    // The second argument caps the climb: 720p60 would be next, but lies above the cap of 720p30.
    expect(betterPreset(preset("720p30"), preset("720p30"))).toBeUndefined();
    expect([pickAutoPreset(16).id, pickAutoPreset(8).id]).toEqual(["1080p30", "720p30"]);
  });

  // A calm second in which nothing is wrong. Each test overrides just the fields it is about, so a
  // new field needs a harmless value here.
  const good: Observation = {
    preset: preset("1080p30"),
    fps: 30,
    mayRise: true,
    isUnsettled: false,
    uplinkTrouble: null,
    lineKbps: 0,
  };

  /** Looks once a second, and returns when each step came. */
  function watch(
    seconds: number,
    observe: (second: number, now: QualityPreset) => Partial<Observation>,
    quality = new AutomaticQuality(),
  ) {
    const steps: [second: number, id: string, kbps: number][] = [];
    let now = good.preset;
    // Starts the clock at 0, so the seconds in the expected steps count from the last change of
    // quality.
    quality.changed(0);
    for (let second = 1; second <= seconds; second++) {
      // What observe returns is spread last and wins over the calm values. It is given the current
      // preset too, so a test can let the trouble end once the bitrate is low enough.
      const step = quality.adaptQuality(second * 1000, { ...good, preset: now, ...observe(second, now) });
      // The assignment inside the array matters twice: the bitrate after it is already that of the
      // new preset, and the next second is observed with that preset, as in a real stream.
      if (step) steps.push([second, (now = step.preset).id, now.maxBitrate]);
    }
    return steps;
  }

  it("comes down after a bad spell, and then stays", () => {
    // 23 of 30 frames is bad. Twenty such seconds cost one step, and twenty more the next, which
    // ends at the cheapest preset. From second 60 on the frames are fine, but four good minutes
    // don't bring the old size back, as that would only start the fall again.
    expect(watch(300, (second) => ({ fps: second < 60 ? 23 : 30 }))).toEqual([
      [20, "720p60", 6500],
      [40, "720p30", 4500],
    ]);
    expect(
      watch(60, (second) => ({ uplinkTrouble: second % 4 ? "slow" : null })),
      "no flapping",
    ).toEqual([]);
    expect(
      watch(60, () => ({ fps: 3, isUnsettled: true })),
      "while it reconnects",
    ).toEqual([]);
  });

  it("takes no more than a slow line carries, where no smaller size is left or its host has chosen this one", () => {
    // The line is behind as long as more than 3000 kbps are asked of it, and its measured rate is
    // known only after second 30. This closes the loop: once the bitrate has been lowered, the
    // trouble is gone.
    const slow = (second: number, { maxBitrate }: QualityPreset) => {
      const isBehind = maxBitrate > 3000;
      return { uplinkTrouble: isBehind ? "slow" : null, lineKbps: isBehind && second > 30 ? 3000 : 0 };
    };
    // Smaller sizes come first, even at second 40, when the line's rate is already known. At
    // second 60 no smaller size is left, so the bitrate falls to 2100, which is 70 percent of the
    // measured 3000. That is below the 3000 at which the line falls behind, so nothing follows.
    expect(watch(200, slow)).toEqual([
      [20, "720p60", 6500],
      [40, "720p30", 4500],
      [60, "720p30", 2100],
    ]);
    const chosen = new AutomaticQuality();
    // With the size fixed by the host, only the bitrate may give way. This happens at second 31,
    // the first one with a measured rate, as the bad spell has long lasted enough by then.
    chosen.adaptiveQuality = false;
    expect(watch(200, slow, chosen)).toEqual([[31, "1080p30", 2100]]);
  });

  it("rises after a long good spell, while there is room for more", () => {
    // 24 of 30 frames still counts as good, where 23 was bad above. The rise takes 45 good
    // seconds, more than twice as long as a fall.
    expect(watch(50, () => ({ fps: 24 }))).toEqual([[45, "1440p30", 16_000]]);
    // mayRise is false at every thirtieth second, so the 45 seconds in a row never come together.
    expect(watch(300, (second) => ({ mayRise: second % 30 > 0 }))).toEqual([]);
  });
});

describe("the stage", () => {
  const source = (id: string): CompositorSource => ({
    id,
    label: id,
    role: "presenter",
    isShare: false,
    hasPicture: true,
    track: null,
    sound: null,
    muted: false,
    speaking: false,
  });
  // Returns the boxes as plain arrays of x, y, width and height, in the order in which layOutStage
  // gives them.
  const boxes = (people: number, hasShare = false, width = 1280, height = 720) =>
    layOutStage(
      {
        share: hasShare ? source("slides") : null,
        cameras: Array.from({ length: people }, (_, at) => source(`${at}`)),
      },
      width,
      height,
    ).map(({ box }) => [box.x, box.y, box.w, box.h]);

  it("shows people in a grid, or beside what is shared", () => {
    expect(boxes(0)).toEqual([]);
    expect(boxes(1)).toEqual([[0, 0, 1280, 720]]);
    // With gaps of 12, two columns are (1280 - 36) / 2 = 622 wide. At 16:9 that makes 350 high,
    // and (720 - 350) / 2 = 185 centres the row.
    expect(boxes(2)).toEqual([
      [12, 185, 622, 350],
      [646, 185, 622, 350],
    ]);
    // Five people stand in three columns and two rows. A tile is 231 high, so both rows with their
    // gap take 474, which leaves 123 above. The second row starts at 123 + 231 + 12 = 366.
    expect(boxes(5).map(([, y]) => y)).toEqual([...Array<number>(3).fill(123), 366, 366]);
    expect(boxes(0, true)).toEqual([[0, 0, 1280, 720]]);
    // Beside a shared picture there is room for four cameras: 4 * 165 + 3 * 12 = 696, the height
    // of the share. The other two of the six people get no box.
    expect(boxes(6, true)).toEqual([
      [12, 12, 937, 696],
      [961, 12, 307, 165],
      [961, 189, 307, 165],
      [961, 366, 307, 165],
      [961, 543, 307, 165],
    ]);
  });

  it("names who has no camera, always in the same colour", () => {
    // Takes the first letters of at most two words, ignores spaces around them, and falls back to
    // a question mark so that a tile is never blank.
    expect(["Ana Maria Lopez", " bo ", ""].map(initials)).toEqual(["AM", "B", "?"]);
    expect(colorFor("Ana")).toBe(colorFor("Ana"));
  });

  // In the first row the logo is 12 percent of 1280, so 154 wide, and 77 high by its ratio. The
  // margin is 32, which gives x = 1280 - 154 - 32 = 1094 and y = 720 - 77 - 32 = 611. The last row
  // holds bad values: the scale is cut to 50 and the margin to 20, a picture without a size counts
  // as square, and an unknown anchor means bottom right.
  it.each([
    [{ anchor: "bottom-right", scalePercent: 12, marginPercent: 2.5 }, [400, 200], [1280, 720], [1094, 611, 154, 77]],
    [{ anchor: "center", scalePercent: 12, marginPercent: 2.5 }, [90, 90], [1920, 1080], [845, 425, 230, 230]],
    [{ anchor: "nowhere", scalePercent: 80, marginPercent: 30 }, [0, 0], [100, 100], [30, 30, 50, 50]],
  ] as const)("places a logo: %o", (overlay, [w, h], [width, height], box) => {
    const placed = placeOverlayBox(overlay, { width: w, height: h }, width, height);
    expect([placed.x, placed.y, placed.w, placed.h]).toEqual(box);
  });
});

describe("the way out", () => {
  it("prefers the wanted codec in its best profile", () => {
    const h264 = (line: string) => ({ mimeType: "video/H264", sdpFmtpLine: line });
    const [vp8, plain, high, highInParts] = [
      { mimeType: "video/VP8" },
      h264("packetization-mode=1;profile-level-id=42e01f"),
      h264("packetization-mode=1;profile-level-id=640032"),
      h264("packetization-mode=0;profile-level-id=640032"),
    ];
    const all = [vp8, highInParts, plain, high];
    // The packetization mode weighs more than the profile: the high profile in mode 0 comes after
    // the plain one in mode 1. Other codecs stay in the list as a fallback, while a wanted codec
    // that is missing altogether gives null.
    expect(preferredCodecs(all, "H264")).toEqual([high, plain, highInParts, vp8]);
    expect(preferredCodecs(all, "AV1")).toBeNull();
  });

  it("tells the encoder at once how much the picture may weigh", () => {
    const hint = "x-google-start-bitrate=4000;x-google-min-bitrate=1500;x-google-max-bitrate=6000";
    const answer = [
      "m=audio 7",
      "a=rtpmap:96 opus/48000",
      "m=video 7",
      "a=rtpmap:97 VP8/90000",
      "a=rtpmap:98 H264/90000",
    ];
    const hinted = withBitrateHints([...answer, "a=fmtp:98 packetization-mode=1", ""].join("\n"), WHIP_DEFAULTS);
    // VP8 has no fmtp line and gets a new one right after its rtpmap, while H264 has one that is
    // extended. The audio codec stays as it was, and the lines now end in CRLF, as SDP demands.
    expect(hinted.split("\r\n")).toEqual([
      ...answer.slice(0, 4),
      `a=fmtp:97 ${hint}`,
      ...answer.slice(4),
      `a=fmtp:98 packetization-mode=1;${hint}`,
      "",
    ]);
    // The same codec line under m=audio is not touched, and without a change even the line ends
    // stay the same.
    expect(withBitrateHints("m=audio 7\na=rtpmap:97 VP8/90000", WHIP_DEFAULTS)).toBe(
      "m=audio 7\na=rtpmap:97 VP8/90000",
    );
  });

  it("makes one address of server and key", () => {
    // Spaces and trailing slashes go, so that exactly one slash joins server and key. An empty key
    // adds no slash, and a server of which nothing is left is refused.
    expect(destinationOf(" rtmp://x/live2// ", " abc ")).toBe("rtmp://x/live2/abc");
    expect(destinationOf("rtmp://x/live2", " ")).toBe("rtmp://x/live2");
    expect(() => destinationOf(" / ", "abc")).toThrow("Enter the RTMP server URL.");
    expect([rtmpInputFormat("video/mp4;codecs=avc1"), rtmpInputFormat("video/webm")]).toEqual(["mp4", "matroska"]);
  });

  it("is lost when the recorder ends by itself, so that it can be found again", async () => {
    const progress = { kbps: 1, totalBytes: 1, speed: 1, droppedFrames: 0, at: 0, waited: 0 };
    window.vimo = {
      startRtmpStream: () => Promise.resolve({ encoding: "copy" }),
      writeRtmpChunk: () => Promise.resolve("ok"),
      getRtmpStats: () => Promise.resolve(progress),
      stopRtmpStream: () => Promise.resolve(null),
    } as unknown as DesktopBridge;
    const canvas = document.createElement("canvas");
    // A captured canvas gives new frames only when something is painted, so this keeps the
    // recorder supplied.
    const painting = setInterval(() => canvas.getContext("2d")?.fillRect(0, 0, 10, 10), 30);
    const stream = canvas.captureStream();
    const rtmp = TestBed.inject(RtmpStreamer);
    await rtmp.start(stream, "rtmp://x/live2", "key", 1000);
    expect(rtmp.state).toBe("live");
    // A MediaRecorder ends by itself when its tracks have ended. Nobody has called stop on the
    // streamer, so it must report an error and not a normal end.
    for (const track of stream.getTracks()) track.stop();
    await expect.poll(() => rtmp.state).toBe("error");
    expect(rtmp.error).toBe("Recording for RTMP failed.");
    clearInterval(painting);
    window.vimo = undefined;
  });

  it("ends when it could not begin, and though the platform doesn't answer any more", async () => {
    const settings = { liveStreams: { stun: "" } } as never;
    vi.spyOn(PageSettingsRemote.prototype, "getPageSettings").mockResolvedValue(settings);
    const taken = (description: BodyInit) =>
      new Response(description, { status: 201, headers: { Location: "/stream" } });
    // The first answer can't be used as a description, so publishing fails after the server has
    // already made its resource. The second one leaves publish waiting for the rest of the body.
    const answers = [taken("no description"), taken(new ReadableStream())]; // the second one never ends
    const fetched = vi
      .spyOn(window, "fetch")
      .mockImplementation((_address, { method } = {}) =>
        method === "DELETE" ? new Promise<Response>(() => {}) : Promise.resolve(answers.shift() ?? Response.error()),
      );
    // The relative Location is resolved against the WHIP address. The DELETE has to be sent after
    // a failed start too, or the server would keep a stream that nobody feeds.
    const goodbye = ["https://platform.test/stream", { method: "DELETE" }];
    const whip = TestBed.inject(WhipPublisher);
    await expect(whip.publish(new MediaStream(), "https://platform.test/whip")).rejects.toThrow();
    expect(fetched.mock.lastCall).toMatchObject(goodbye);

    void whip.publish(new MediaStream(), "https://platform.test/whip");
    // The third call is the second POST, after the first POST and its DELETE. The short wait after
    // it lets publish take in the headers, and with them the address to delete.
    await expect.poll(() => fetched.mock.calls.length).toBe(3);
    await new Promise((next) => setTimeout(next));
    // Faked only now, as the steps before need real time, but before stop, so that its time limit
    // runs on the fake clock. The DELETE is never answered, so stop has to finish within these
    // five seconds by giving up.
    vi.useFakeTimers();
    const ended = whip.stop();
    await vi.advanceTimersByTimeAsync(5000);
    vi.useRealTimers();
    await ended;
    expect(fetched.mock.calls[3]).toMatchObject(goodbye);
  });

  it.each([
    ["[tcp] Failed to resolve hostname x | rtmp://x/***: Input/output error", "No streaming server answers"],
    ["Error writing trailer of rtmp://x/***: End of file", "Check the stream key"],
    ["av_interleaved_write_frame(): Broken pipe", "Check the stream key"],
    ["[vost#0:0] Unknown encoder 'libx264' | Error opening output files: Encoder not found", "RPM Fusion"],
  ])("turns the encoder's words into the user's: %s", (log, reason) => {
    expect(reasonOfEncoder(log, false)).toContain(reason);
    // With true as the second argument, none of these logs may lead to advice that begins with
    // Check.
    expect(reasonOfEncoder(log, true)).not.toContain("Check");
  });

  it("writes figures as short as they can be read", () => {
    expect([0, 999, 1500].map(uploadLabel)).toEqual(["--", "999 kbps", "1.5 Mbps"]);
    expect([0, 1024 ** 2, 1024 ** 3].map(sentLabel)).toEqual(["0.0 MB", "1.0 MB", "1.00 GB"]);
    // Minutes run on past the hour: 3725 seconds are 62 * 60 + 5, shown as 62:05.
    expect([0, 247, 3725].map(elapsedLabel)).toEqual(["00:00", "04:07", "62:05"]);
  });
});

it("where somebody streamed to, with the key, isn't offered to the next account on this computer", async () => {
  const settings = { liveStreams: { rtmpUrl: "rtmp://platform.test/live", whipUrl: null } } as never;
  vi.spyOn(PageSettingsRemote.prototype, "getPageSettings").mockResolvedValue(settings);
  window.vimo = { sealSecret: async (key: string) => key, unsealSecret: async (key: string) => key } as DesktopBridge;
  // Both services are made while the bridge is still in place, as it is cleared on the next line.
  const [state, endpoints] = [TestBed.inject(AppState), TestBed.inject(SavedEndpoints)];
  window.vimo = undefined;
  const shownTo = async (id: number) => {
    state.CurrentUser = { id, firstName: "", lastName: "", email: "", isEmailVerify: true, isMobileVerify: false };
    // The endpoints have to be read again after each change of the account, since loadRtmpEndpoint
    // by itself doesn't wait for anything.
    await endpoints.readEndpoints();
    return endpoints.loadRtmpEndpoint();
  };
  await shownTo(1);
  endpoints.saveRtmpEndpoint("rtmp://video.example/live", "Ana's key");
  const own = { url: "rtmp://video.example/live", key: "Ana's key" };
  expect(await shownTo(1)).toMatchObject(own);
  // The second account gets the platform's own address and no key. The first one then finds its
  // own entry again, so entries are kept apart and not just wiped.
  expect(await shownTo(2)).toMatchObject({ url: "rtmp://platform.test/live", key: "" });
  expect(await shownTo(1)).toMatchObject(own);
});

it.each<[after: string, happens: () => unknown]>([
  ["a sleep of the computer", () => TestBed.inject(RoomSession).woke.next()],
  ["ten minutes without a line", () => vi.advanceTimersByTimeAsync(11 * 60_000)],
])("a stream that nobody expects any more doesn't begin again: after %s it has ended", async (_after, happens) => {
  vi.useFakeTimers();
  const toast = vi.spyOn(ToastService.prototype, "toast").mockReturnValue();
  vi.spyOn(TestBed.inject(Composition), "start").mockResolvedValue(new MediaStream());
  const liveStream = TestBed.inject(LiveStream);
  const { whip } = liveStream;
  const publish = vi.spyOn(whip, "publish").mockImplementation(async () => void (whip.state = "live"));
  await liveStream.goLive("https://platform.test/whip");
  whip.state = "error";
  // From here on each new attempt fails, so the stream stays in its starting state until something
  // gives it up.
  publish.mockRejectedValue(new DOMException("No line", "AbortError"));
  await vi.advanceTimersByTimeAsync(30_000);
  expect([liveStream.state, toast.mock.calls.length], "its host is told once").toEqual(["starting", 1]);
  const takeAway = vi.spyOn(TestBed.inject(ToastService), "takeAway");
  await happens();
  await vi.advanceTimersByTimeAsync(0);
  vi.useRealTimers();
  expect([liveStream.state, toast.mock.calls.length]).toEqual(["idle", 2]);
  // The first toast is taken away by the same text it was shown with, so that it doesn't stand
  // beside the news that the stream has ended.
  expect(takeAway, "nothing connects it again").toHaveBeenCalledWith(toast.mock.calls[0]?.[0]);
});

it("a stream that its line can't carry goes on in the same size at a lower bitrate, and the next one begins anew", async () => {
  const composition = TestBed.inject(Composition);
  vi.spyOn(composition, "start").mockResolvedValue(new MediaStream());
  const liveStream = TestBed.inject(LiveStream);
  const { rtmp } = liveStream;
  const start = vi.spyOn(rtmp, "start").mockImplementation(async () => void (rtmp.state = "live"));
  const bitrates = () => start.mock.calls.map(([, , , kbps]) => kbps);
  await liveStream.startRtmp("rtmp://platform.test/live", "key");
  composition.stats.fps = 30;
  // The encoder runs slower than real time and the line carries 3000 kbps. As 720p30 has no
  // smaller size below it, only the bitrate can fall, again to 70 percent: 2100.
  Object.assign(rtmp, { uploadKbps: 3000, encodeSpeed: 0.95, waited: 6000, toldAt: Infinity });
  const now = performance.now();
  for (let second = 1; second < 30; second++) composition.secondPassed.next(now + 1000 * second);
  await expect.poll(bitrates).toEqual([4500, 2100]);
  expect(liveStream.preset).toMatchObject({ id: "720p30", maxBitrate: 2100 });
  await liveStream.stopRtmp();
  await liveStream.startRtmp("rtmp://platform.test/live", "key");
  // The lowered bitrate belongs to the stream that needed it: after a stop, the next one asks for
  // the full 4500 again.
  expect(bitrates()).toEqual([4500, 2100, 4500]);
  await liveStream.stopRtmp();
});

it("a stream that has lost its line begins again as soon as the room is back", async () => {
  vi.spyOn(TestBed.inject(Composition), "start").mockResolvedValue(new MediaStream());
  const liveStream = TestBed.inject(LiveStream);
  const { whip } = liveStream;
  const publish = vi.spyOn(whip, "publish").mockImplementation(async () => void (whip.state = "live"));
  const isBack = () => TestBed.inject(RoomSession).entered.next();
  await liveStream.goLive("https://platform.test/whip");
  // Entering the room while the stream is live must not publish a second time. The check below
  // still counts one call after the line is lost, so it is the next isBack that reconnects.
  isBack();
  whip.state = "error";
  expect([liveStream.state, publish.mock.calls.length]).toEqual(["starting", 1]);
  isBack();
  await expect.poll(() => [liveStream.state, publish.mock.calls.length]).toEqual(["live", 2]);
  await liveStream.stopStreaming();
});

it.each<[to: string, limitation: string, isOwn: boolean, after: string]>([
  ["this platform, whose viewers all get the one size that is sent,", "none", true, "720p30"],
  ["another server, from a busy computer,", "cpu", false, "720p30"],
  ["another server", "none", false, "720p60"],
])("a stream to %s is never interrupted for a better picture", async (_to, limitation, isOwn, after) => {
  const composition = TestBed.inject(Composition);
  vi.spyOn(composition, "start").mockResolvedValue(new MediaStream());
  vi.spyOn(SavedEndpoints.prototype, "isOwn").mockReturnValue(isOwn);
  const liveStream = TestBed.inject(LiveStream);
  const { whip } = liveStream;
  const publish = vi.spyOn(whip, "publish").mockImplementation(async () => void (whip.state = "live"));
  const limit = vi.spyOn(whip, "limit");
  await liveStream.goLive("https://platform.test/whip");
  whip.stats = { ...whip.stats, limitation };
  composition.stats.fps = 60;
  const start = performance.now();
  // 59 good seconds are enough for one rise, which takes 45, but not for a second. The size
  // changes in the third case alone, and there without a new publish.
  for (let second = 1; second < 60; second++) composition.secondPassed.next(start + 1000 * second);
  await new Promise((next) => setTimeout(next));
  expect([liveStream.preset.id, publish.mock.calls.length]).toEqual([after, 1]);

  await liveStream.applyQualityChoice("1080p30");
  for (let second = 60; second < 300; second++) composition.secondPassed.next(start + 1000 * second);
  // A preset picked by the host stays through four more good minutes. It reaches the running
  // connection through limit, so publish still counts one call.
  expect([liveStream.preset.id, publish.mock.calls.length]).toEqual(["1080p30", 1]);
  expect(limit.mock.lastCall).toEqual([{ maxBitrate: 8000, maxFramerate: 30 }]);
  await liveStream.stopStreaming();
});

// Each case holds the restart that setCodec causes at a different await, and hands out the promise
// that lets it go on.
it.each<[when: string, waitsFor: (liveStream: LiveStream) => PromiseWithResolvers<unknown>]>([
  [
    "while its picture is made",
    (liveStream) => {
      const made = Promise.withResolvers<MediaStream>();
      vi.spyOn(TestBed.inject(Composition), "start").mockReturnValue(made.promise);
      void liveStream.setCodec("VP8");
      return made as PromiseWithResolvers<unknown>;
    },
  ],
  [
    "while its broken line ends",
    (liveStream) => {
      const ended = Promise.withResolvers<void>();
      vi.spyOn(liveStream.whip, "stop").mockReturnValue(ended.promise);
      void liveStream.setCodec("VP8");
      return ended as PromiseWithResolvers<unknown>;
    },
  ],
])("a stream that its host stops %s isn't started again", async (_when, waitsFor) => {
  vi.spyOn(TestBed.inject(Composition), "start").mockResolvedValue(new MediaStream());
  const liveStream = TestBed.inject(LiveStream);
  const publish = vi.spyOn(liveStream.whip, "publish").mockResolvedValue();
  await liveStream.goLive("https://platform.test/whip");
  expect([publish.mock.calls.length, sessionStorage.getItem("sendsLiveStream")]).toEqual([1, "yes"]);
  const waiting = waitsFor(liveStream);
  // Gives the restart time to reach the point where it is held, so that the stop falls into the
  // middle of it.
  await new Promise((next) => setTimeout(next));
  const stopping = liveStream.stopStreaming();
  waiting.resolve(new MediaStream());
  await stopping;
  // A restart that wrongly went on would publish in this turn, so the count is taken after it. The
  // session mark has to be gone too, or the next page would report a crash.
  await new Promise((next) => setTimeout(next));
  expect([publish.mock.calls.length, sessionStorage.getItem("sendsLiveStream")]).toEqual([1, null]);
});

it("a change of the codec waits until the stream has begun, and ends no start", async () => {
  vi.spyOn(TestBed.inject(Composition), "start").mockResolvedValue(new MediaStream());
  const liveStream = TestBed.inject(LiveStream);
  const { whip } = liveStream;
  const answered = Promise.withResolvers<void>();
  const stop = vi.spyOn(whip, "stop");
  const publish = vi.spyOn(whip, "publish").mockImplementation(async () => {
    await answered.promise;
    whip.state = "live";
  });
  const start = liveStream.goLive("https://platform.test/whip");
  const change = liveStream.setCodec("VP8");
  await new Promise((next) => setTimeout(next));
  // The start still waits for its answer, so the change of codec may not stop it. It follows as a
  // second publish once the first has settled.
  expect(stop).not.toHaveBeenCalled();
  answered.resolve();
  await start;
  await change;
  expect([publish.mock.calls.length, publish.mock.lastCall?.[3]?.codec, liveStream.state]).toEqual([2, "VP8", "live"]);
  await liveStream.stopStreaming();
});

it("a test clip ends with its preview, and is saved", async () => {
  const composition = TestBed.inject(Composition);
  const live = TestBed.inject(LiveState);
  const saved = vi.spyOn(HTMLAnchorElement.prototype, "click").mockReturnValue();
  composition.stream = document.createElement("canvas").captureStream();
  live.previewVisible = true;
  TestBed.inject(TestClip).startTestRecording();
  // The visible preview still uses the picture, so this call must leave the clip running. Once the
  // preview is hidden and nothing is sent, the same call ends the clip and saves it through a
  // clicked link.
  await TestBed.inject(LiveStream).restIfUnused();
  expect(saved).not.toHaveBeenCalled();
  live.previewVisible = false;
  await TestBed.inject(LiveStream).restIfUnused();
  expect([saved.mock.calls.length, TestBed.inject(TestClip).recording]).toEqual([1, false]);
});

it("a picture that could not be made is tried again at the next press", async () => {
  const composition = TestBed.inject(Composition);
  vi.spyOn(ShownScene.prototype, "start").mockResolvedValue();
  // A plain function and not an arrow, as it is called with new. The failed start must not be
  // remembered, or the second one would only repeat its error.
  const broken = vi.spyOn(window, "MediaStream").mockImplementation(function () {
    throw new Error("No stream");
  });
  await expect(composition.start()).rejects.toThrow("No stream");
  broken.mockRestore();
  expect((await composition.start())?.getTracks()).toHaveLength(2);
  composition.stop();
});

it("sends of me what my bar shows as on, also while the room is lost", () => {
  const { room } = roomWith();
  const sources = TestBed.inject(StageSources);
  const [microphone] = new AudioContext().createMediaStreamDestination().stream.getAudioTracks();
  const [camera] = document.createElement("canvas").captureStream().getVideoTracks();
  Object.assign(room, { ME_audioTrack: microphone, ME_videoTrack: camera, ME_videoVisible: true });
  room.ownMicrophone.isWanted = room.ownCamera.isWanted = true;
  room._realStream = new MediaStream(camera ? [camera] : []);
  const sent = () => {
    const [me] = sources.collectSources(0, [null]).cameras;
    return [me?.hasPicture, me?.track?.readyState, me?.sound?.enabled ?? null, me?.muted];
  };
  expect(sent()).toEqual([true, "live", true, false]);
  room.ownMicrophone.isWanted = false;
  expect(sent()).toEqual([true, "live", null, true]);

  // While the room reconnects, initialMicStatus decides about the sound. It is true here although
  // isWanted was set to false above, so the sound comes back.
  Object.assign(room, { status: "reconnecting", initialMicStatus: true });
  if (microphone) microphone.enabled = false;
  room.closeAndClear();
  expect(sent()).toEqual([true, "live", true, false]);
  room.initialMicStatus = room.initialWebcamStatus = false;
  // The room's own tracks have ended, although a live camera was sent just before: what goes out
  // must not depend on them.
  expect([microphone?.readyState, camera?.readyState]).toEqual(["ended", "ended"]);
  expect(sent()).toEqual([false, undefined, null, true]);
  sources.release();
});

it("tells once that a stream has ended with the crash of its page", () => {
  window.vimo = { showNotification: () => Promise.resolve(true) } as unknown as DesktopBridge;
  const toast = vi.spyOn(ToastService.prototype, "toast").mockReturnValue();
  // A fresh injector stands for a reloaded page: the services are new, while the browser's session
  // storage stays.
  const nextPage = () => TestBed.resetTestingModule().inject(LiveState);
  nextPage().isSending = true;
  expect(toast).not.toHaveBeenCalled();
  nextPage();
  // The first new page tells of the lost stream and clears the mark, so this one must stay quiet.
  nextPage();
  expect(toast).toHaveBeenCalledOnce();
  window.vimo = undefined;
});
