/*
 * Plays a film whose playlist names HEVC, then one that names H.264, and checks that the page says
 * it can't play it and afterwards leaves the server alone.
 */
import { createMeeting, smallWindow, start } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { standIn } from "./stand-in.ts";

const master = (codecs: string) =>
  `#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1000000,CODECS="${codecs}",RESOLUTION=640x360\nfilm.m3u8\n`;
const list = "#EXTM3U\n#EXT-X-TARGETDURATION:4\n#EXTINF:4,\n1.ts\n#EXT-X-ENDLIST\n";

for (const codecs of ["hvc1.1.6.L93.B0,mp4a.40.2", "avc1.42e01e,mp4a.40.2"])
  test(`a film that can't be played ${codecs}`, async ({ person }) => {
    const hanna = await person("Hanna Berg", smallWindow);
    // The segment is 100 transport stream packets of 188 bytes, all 0x47, the sync byte: it has
    // the shape of a stream but holds no picture or sound.
    const server = await standIn({
      "GET /master.m3u8": () => new Response(master(codecs)),
      "GET /film.m3u8": () => new Response(list),
      "GET /1.ts": () => new Response(new Uint8Array(188 * 100).fill(0x47)),
    });
    const meeting = await createMeeting(hanna, {
      eventName: "Film club",
      isScheduleMode: false,
      isWatchPartyMode: true,
      linkType: "HLS",
      partyLink: `${server.url}/master.m3u8`,
    });
    await start(hanna, meeting);
    await expect(hanna.getByText("This browser can't play this film.")).toBeVisible();
    // Leaves 25 seconds for retries to end; a single request in the 20 seconds after them fails
    // the test.
    await hanna.waitForTimeout(25_000);
    const before = server.asked.length;
    await hanna.waitForTimeout(20_000);
    console.log(codecs, before, server.asked.length, server.asked.map(({ path }) => path).join(" "));
    expect(server.asked.length).toBe(before);
  });
