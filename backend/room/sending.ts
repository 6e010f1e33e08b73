import { ProducerKind } from "../../protocol/enumerations.ts";
import type { Audience } from "./audience.ts";
import type { Groups } from "./groups.ts";
import { broadcaster, hosts, type Member, triviaHost } from "./member.ts";

type Rule = (member: Member, groups: Groups, audience: Audience) => boolean;

const whoMayBeHeard: Rule = (member, _groups, audience) => audience.hasMicrophone(member);
const whoMayBeSeen: Rule = (member, _groups, audience) => audience.hasCamera(member);
const onStage: Rule = ({ id }, { list }) => list.of(id)?.isPanelGroup ?? false;

/** Who may send each kind, and what a host takes from somebody that ends it. What the room watches together goes on. */
const kinds: Record<ProducerKind, [who: Rule, endsWith: "sound" | "video" | null]> = {
  [ProducerKind.Mic]: [whoMayBeHeard, "sound"],
  [ProducerKind.Webcam]: [whoMayBeSeen, "video"],
  [ProducerKind.ShareScreen]: [whoMayBeSeen, "video"],
  [ProducerKind.PresentationVideo]: [onStage, "video"],
  [ProducerKind.PresentationAudio]: [onStage, "video"],
  [ProducerKind.WatchPartyVideo]: [hosts, null],
  [ProducerKind.WatchPartyAudio]: [hosts, null],
  [ProducerKind.TriviaVideo]: [triviaHost, null],
  [ProducerKind.TriviaAudio]: [triviaHost, null],
  [ProducerKind.StudioVideo]: [broadcaster, null],
  [ProducerKind.StudioAudio]: [broadcaster, null],
};

export const endsWith = (kind: ProducerKind) => kinds[kind][1];

/** Whether somebody may send this, by role and place. What a host has taken from them stands on their record. */
export const maySend = (member: Member, kind: ProducerKind, groups: Groups, audience: Audience) =>
  !member.isViewer && kinds[kind][0](member, groups, audience);
