import { setTimeout as wait } from "node:timers/promises";
import { isNativeHere } from "../../backend/media/start-media.ts";
import { ProducerKind } from "../../protocol/enumerations.ts";
import { Extra } from "../crowd.ts";
import { MediaCrowd, takePart } from "../media/media-crowd.ts";
import { createMeeting, type Meeting } from "../meeting.ts";
import { feelPulse } from "../pulse.ts";
import { inWorld } from "../visitors.ts";

const seconds = 5;

export const measure = () =>
  inWorld(async ({ backend, host }) => {
    await backend.restart({ VIMO_MEDIA: isNativeHere ? "native" : "small" });
    const token = await host.evaluate(() => localStorage.getItem("jwt"));
    const open = async () => {
      const webinar = await createMeeting(host, { isScheduleMode: false, isWebinarMode: true });
      return { webinar, leader: await Extra.join(backend.url, webinar, 999, token) };
    };
    return [...(await watching(100, backend, await open())), ...(await coming(300, backend.url, await open()))];
  });

interface Opened {
  webinar: Meeting;
  leader: Extra;
}

/** The share of a camera's packets that reach a tile below 720 px. The native engine sends each second picture. */
const wanted = isNativeHere ? 0.5 : 1;

/** Three presenters and a shared screen, all of 640x360: what reaches the guests, and when. */
async function watching(
  guests: number,
  backend: { url: string; processorTime: () => number },
  { webinar, leader }: Opened,
) {
  const presenters = new MediaCrowd();
  const crowds = [new MediaCrowd(), new MediaCrowd()];
  const enter = async (index: number) => {
    const extra = await Extra.join(backend.url, webinar, index);
    await takePart(extra);
    return extra;
  };
  await takePart(leader);
  const stage = [leader, await enter(900), await enter(901)];
  const streams: { peerId: string; connectionType: ProducerKind }[] = [];
  for (const presenter of stage) {
    const kinds = presenter === leader ? [ProducerKind.Webcam, ProducerKind.PresentationVideo] : [ProducerKind.Webcam];
    if (presenter !== leader) await leader.ask("makePresenter", { peerId: presenter.id });
    await presenters.send(presenter, kinds);
    streams.push(...kinds.map((connectionType) => ({ peerId: presenter.id, connectionType })));
  }

  const before = backend.processorTime();
  for (let index = 0; index < guests; index++) {
    const guest = await enter(index);
    await crowds[index % crowds.length]?.connect(guest, "recv");
    for (const stream of streams) {
      const { id: consumerId } = await guest.ask("connectConsumer", stream);
      await guest.ask("resumeConsumer", { consumerId });
      const layer = stream.connectionType === ProducerKind.Webcam ? 1 : 2;
      await guest.ask("setConsumerPreferredLayers", { consumerId, spatialLayer: 1, temporalLayer: layer });
    }
  }
  const entrance = backend.processorTime() - before;
  await wait(1000);
  // On one machine the back end would also pay for waking its guests.
  const worked = backend.processorTime();
  const rested = performance.now();
  await Promise.all(crowds.map((crowd) => crowd.rest(seconds * 1000)));
  const share = (backend.processorTime() - worked) / ((performance.now() - rested) / 1000) / guests;

  await wait(1000);
  await Promise.all(crowds.map((crowd) => crowd.count()));
  const longestPause = feelPulse(backend.url);
  const started = performance.now();
  await wait(seconds * 1000);
  const counts = await Promise.all(crowds.map((crowd) => crowd.count()));
  const lasted = (performance.now() - started) / 1000;
  const packets = counts.reduce((sum, count) => sum + count.packets, 0);
  const expected = guests * (stage.length * wanted + 1) * 90 * lasted;
  const pause = await longestPause();
  await Promise.all([presenters, ...crowds].map((crowd) => crowd.end()));
  const name = `${String(guests)} guests watch three presenters and a shared screen`;
  return [
    {
      name: `${name}: pictures come within, 95 %`,
      value: `${Math.max(...counts.map(({ delay }) => delay)).toFixed(0)} ms`,
    },
    { name: `${name}: of them arrive`, value: `${((packets / expected) * 100).toFixed(1)} %` },
    { name: `${name}: a guest costs`, value: `${(share * 100).toFixed(2)} % of a core` },
    { name: `${name}: a guest's entrance costs`, value: `${((entrance / guests) * 1000).toFixed(0)} ms of a core` },
    { name: `${name}: longest pause of the back end`, value: `${pause.toFixed(0)} ms` },
  ];
}

/** Everything that a page asks for on its way in, and what the others are told meanwhile. */
async function coming(guests: number, url: string, { webinar, leader }: Opened) {
  const longestPause = feelPulse(url);
  const started = performance.now();
  const crowd = await Promise.all(
    Array.from({ length: guests }, async (_, index) => {
      await wait((index * 9500) / guests);
      const guest = await Extra.join(url, webinar, index);
      await takePart(guest);
      await guest.ask("getAllGroups");
      return guest;
    }),
  );
  const lasted = (performance.now() - started) / 1000;
  const bytes = [leader, ...crowd].reduce((sum, { received }) => sum + received, 0);
  const name = `${String(guests)} guests come within ${lasted.toFixed(1)} s`;
  return [
    { name: `${name}: messages to all of them`, value: `${(bytes / 1e6).toFixed(1)} MB` },
    { name: `${name}: longest pause of the back end`, value: `${(await longestPause()).toFixed(0)} ms` },
  ];
}
