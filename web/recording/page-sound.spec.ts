/*
 * Runs PageSound against a fake mix whose set holds the sounds not yet removed, and reads their
 * track and volume after each pass of follow.
 */
import { afterEach, expect, it } from "vitest";
import type { SoundMix } from "../room/media/sound-mix.ts";
import { PageSound } from "./page-sound.ts";

afterEach(() => document.body.replaceChildren());

it("has what its user hears as loud as they hear it, and the newest film of a player", () => {
  interface Sound {
    track?: string;
    volume?: number;
    remove: () => void;
  }
  const sounds = new Set<Sound>();
  const add = () => {
    const sound: Sound = { remove: () => sounds.delete(sound) };
    sounds.add(sound);
    return sound;
  };
  const films = ["first"];
  const player = Object.assign(document.createElement("video"), {
    captureStream: () => ({ getAudioTracks: () => films, getVideoTracks: () => [] }),
  });
  // The element has only a getter for this, so an own property covers it; an element that never
  // played would count as paused and go unheard. The audio element beside it stays paused, which
  // is why no result has it.
  Object.defineProperty(player, "paused", { value: false });
  document.body.append(player, document.createElement("audio"));

  const page = new PageSound({ add } as unknown as SoundMix, () => Promise.resolve(undefined));
  const heard = () => {
    page.follow();
    return [...sounds].map(({ track, volume }) => [track, volume]);
  };
  player.volume = 0.5;
  expect(heard()).toEqual([["first", 0.5]]);
  films.push("second");
  expect(heard()).toEqual([["second", 0.5]]);
  player.muted = true;
  expect(heard()).toEqual([]);
});
