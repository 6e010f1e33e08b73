import { ProducerKind } from "../../protocol/enumerations.ts";
import type { Audience } from "./audience.ts";
import type { Groups } from "./groups.ts";
import { broadcaster, hosts, type Member, triviaHost } from "./member.ts";

type Rule = (member: Member, groups: Groups, audience: Audience) => boolean;

const whoMayBeHeard: Rule = (member, _groups, audience) => audience.hasMicrophone(member);
const whoMayBeSeen: Rule = (member, _groups, audience) => audience.hasCamera(member);
const onStage: Rule = ({ id }, { list }) => list.of(id)?.isPanelGroup ?? false;

const senders: Record<ProducerKind, Rule> = {
  [ProducerKind.Mic]: whoMayBeHeard,
  [ProducerKind.Webcam]: whoMayBeSeen,
  [ProducerKind.ShareScreen]: whoMayBeSeen,
  [ProducerKind.PresentationVideo]: onStage,
  [ProducerKind.PresentationAudio]: onStage,
  [ProducerKind.WatchPartyVideo]: hosts,
  [ProducerKind.WatchPartyAudio]: hosts,
  [ProducerKind.TriviaVideo]: triviaHost,
  [ProducerKind.TriviaAudio]: triviaHost,
  [ProducerKind.StudioVideo]: broadcaster,
  [ProducerKind.StudioAudio]: broadcaster,
};

/** Role and place decide, whatever a page tries. What a host has taken from someone stands on their record. */
export const maySend = (member: Member, kind: ProducerKind, groups: Groups, audience: Audience) =>
  !member.isViewer && senders[kind](member, groups, audience);
