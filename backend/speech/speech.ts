import type { EventRecord } from "../../protocol/event-record.ts";
import type { CaptionSource } from "../../protocol/room/captions.ts";
import type { captionCalls } from "../../protocol/rest/caption-calls.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { Settings } from "../settings.ts";
import { englishModel, speechLibrary } from "./english.ts";
import { LocalEngine } from "./local-engine.ts";
import { OutsideEngine } from "./outside-engine.ts";
import type { SpeechEngine } from "./speech-engine.ts";
import { SpeechSessions } from "./speech-sessions.ts";

/** What makes captions here: a service that is set up, or else this machine if it can; null without either. */
export function chooseSpeech(settings: Settings): { engine: SpeechEngine; source: CaptionSource } | null {
  const { VIMO_SPEECH_KEY: key, VIMO_SPEECH_SERVICE_MODEL: serviceModel, VIMO_SPEECH_MODEL: ownModel } = settings;
  if (key && serviceModel)
    return { engine: new OutsideEngine(settings.VIMO_SPEECH_SERVICE, key, serviceModel), source: "service" };
  const library = speechLibrary();
  if (!library) return null;
  if (ownModel) return { engine: new LocalEngine(library, ownModel, []), source: "model" };
  try {
    const model = englishModel(settings.VIMO_DATA);
    return model ? { engine: new LocalEngine(library, model, ["en-US"]), source: "english" } : null;
  } catch (error) {
    console.warn("There are no captions, as their model can't be put into the data folder:", (error as Error).message);
    return null;
  }
}

const enough = { within: 24 * 60 * 60_000, words: "Captions heard much today" };
/** Minutes of speech in a day for one host: twenty open microphones for eight hours. An outside service costs money. */
const minutesOfSpeech = { person: 10_000, all: 100_000, ...enough };
/** Minutes that one guest or network may use of them: with many pages somebody could take all others' captions. */
const minutesOfGuest = { person: 2000, network: 5000, ...enough };

export const noCaptions = () => new Refusal("Captions aren't set up here");

interface CaptionParts {
  speechSessions: SpeechSessions | null;
  captionSourceOf: (event: EventRecord) => CaptionSource;
  runningEvents: RunningEvents;
  attempts: Attempts;
  accounts: Accounts;
}

export const captionHandlers = ({
  speechSessions,
  captionSourceOf,
  runningEvents,
  attempts,
  accounts,
}: CaptionParts): RestHandlers<typeof captionCalls, UserRecord> => ({
  getGeminiToken: ({ eventNumber, peerId, secret }) => {
    const { room, person } = runningEvents.personOf({ eventId: eventNumber, peerId, secret });
    const source = captionSourceOf(room.event);
    if (!speechSessions) throw noCaptions();
    attempts.expectOf(person, "speech", { most: 20, within: 60_000 });
    const { userId: host = 0 } = room.event;
    // Hosts whose address isn't proved share a few sessions: places in the demo meeting cost nothing.
    const share = accounts.isProved(host) ? { among: `host ${String(host)}`, most: 1000 } : { among: room.id, most: 6 };
    const payer = attempts.payerOf(person.identity);
    const payMinute = () => {
      if (source !== "service") return;
      attempts.expectFrom(person.identity, `minutes of speech for ${String(host)}`, minutesOfGuest);
      attempts.expectFrom(attempts.askerOf(host), "minutes of speech", minutesOfSpeech);
    };
    payMinute();
    return { data: speechSessions.configFor({ id: `${person.id} in ${room.id}`, payer, payMinute, ...share }) };
  },
});
