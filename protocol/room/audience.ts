import * as v from "valibot";
import { isOn } from "../enumerations.ts";
import type { EventRecord } from "../event-record.ts";
import { requestUpTo } from "./message.ts";
import type { PeerRecord } from "./peer-record.ts";
import { isPanelist, leads } from "./rules.ts";

const on = v.boolean();

/** The switch of a webinar's host that each request changes. The room tells all pages under the request's name. */
export const switchOf = {
  updatePresenterVideoToggle: "enableShowPresenterVideo",
  updateShowParticipantsToggle: "enableShowParticipants",
  updateParticipantsVideoToggle: "enableShowParticipantsVideo",
  updateParticipantsAudioToggle: "enableShowParticipantsAudio",
  updatePublicChatToggle: "enablePublicChat",
  updateOneToOneChatToggle: "enableOneToOneChat",
  updateQAToggle: "enableQuestionandAnswer",
} as const;
export type SwitchRequest = keyof typeof switchOf;
export type WebinarSwitches = Record<(typeof switchOf)[SwitchRequest], boolean>;

export const switchRequests = Object.keys(switchOf) as SwitchRequest[];
const forEachSwitch = <T>(value: T) =>
  Object.fromEntries(switchRequests.map((name) => [name, value])) as Record<SwitchRequest, T>;

export const audience = {
  /** Few of them, as each may tell everybody of everybody. */
  requests: forEachSwitch(requestUpTo({ times: 5 })(on)),
  notifications: forEachSwitch(on),
  snapshot: {
    /** The switches as they are now. The event has them as they were at the start. */
    webinarSwitches: v.object({
      enableShowPresenterVideo: on,
      enableShowParticipants: on,
      enableShowParticipantsVideo: on,
      enableShowParticipantsAudio: on,
      enablePublicChat: on,
      enableOneToOneChat: on,
      enableQuestionandAnswer: on,
    }),
  },
};

export const switchesOf = (event: EventRecord): WebinarSwitches => ({
  enableShowPresenterVideo: isOn(event.enableShowPresenterVideo ?? true),
  enableShowParticipants: isOn(event.enableShowParticipants),
  enableShowParticipantsVideo: isOn(event.enableShowParticipantsVideo),
  enableShowParticipantsAudio: isOn(event.enableShowParticipantsAudio),
  enablePublicChat: isOn(event.enablePublicChat ?? true),
  enableOneToOneChat: isOn(event.enableOneToOneChat),
  enableQuestionandAnswer: isOn(event.enableQuestionandAnswer),
});

/** The most presenters on a webinar's stage, beside its host. */
export const mostPresenters = 3;

type Roles = Pick<PeerRecord, "isHost" | "isCoHost" | "isWebinarPresenter">;

/** Whether somebody may use a microphone. Both ends ask: the back end takes nothing that pages don't offer. */
export const hasMicrophone = (person: Roles, switches: WebinarSwitches) =>
  isPanelist(person) || switches.enableShowParticipantsAudio;

export function hasCamera(person: Roles, switches: WebinarSwitches) {
  if (leads(person)) return true;
  return person.isWebinarPresenter ? switches.enableShowPresenterVideo : switches.enableShowParticipantsVideo;
}
