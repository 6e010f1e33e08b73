import { EventKind, isOn } from "../../protocol/enumerations.ts";
import {
  type audience,
  hasCamera,
  hasMicrophone,
  isPanelist,
  mostPresenters,
  switchesOf,
  switchOf,
  type SwitchRequest,
  switchRequests,
} from "../../protocol/room/audience.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { Listeners } from "../listeners.ts";
import type { Groups } from "./groups.ts";
import type { Hearing } from "./hearing.ts";
import { host, hosts, type Member, type Right } from "./member.ts";
import type { Room } from "./room.ts";
import type { Reserved, Topic } from "./topic.ts";

/** Whom someone is told of, and who is told of them. */
interface Standing {
  seesAll: boolean;
  isHidden: boolean;
}

/**
 * What a webinar's audience learns, sends and writes: of each other nothing, unless the host lets them.
 * And who is told of those in a lobby that is for hosts' eyes.
 */
export class Audience implements Topic {
  /** By a switch or a role, somebody may do something else than before. */
  readonly changed = new Listeners();
  readonly #room: Room;
  #switches;
  /** As the room was last told. */
  #standings = new Map<Member, Standing>();

  constructor(room: Room, groups: Groups, hearing: Hearing) {
    this.#room = room;
    this.#switches = switchesOf(room.event);
    const isOutside: Right = ({ id }) => !groups.list.of(id);
    const isSilent: Right = ({ id }) => hearing.sound.micPeerId !== id;
    room.seesAll = (member) =>
      this.isWebinar ? !this.#hides || isPanelist(member.record) : !this.#hidesLobby || hosts(member);
    room.isHidden = (member) => !room.seesAll(member) && (this.isWebinar ? isSilent(member) : isOutside(member));
    hearing.changed.add(() => this.#introduce());
    room.arrived.add(() => this.#introduce());
    room.eventChanged.add((before) => {
      const [earlier, now] = [switchesOf(before), switchesOf(room.event)];
      for (const name of switchRequests)
        if (now[switchOf[name]] !== earlier[switchOf[name]]) this.#turn(null, name, now[switchOf[name]]);
      this.#introduce(); // the lobby may be for hosts' eyes now
    });
    room.roleChanged.add(() => {
      if (this.isWebinar) this.changed.call();
    });
  }

  readonly reserved = {
    updatePresenterVideoToggle: host,
    updateShowParticipantsToggle: host,
    updateParticipantsVideoToggle: host,
    updateParticipantsAudioToggle: host,
    updateOneToOneChatToggle: host,
    updatePublicChatToggle: panelists,
    updateQAToggle: panelists,
  } satisfies Reserved<typeof audience.requests>;

  readonly requests = Object.fromEntries(
    switchRequests.map((name) => [name, (me: Member, on: boolean) => this.#turn(me, name, on)]),
  ) as Handlers<typeof audience.requests, Member>;

  get isWebinar() {
    return this.#room.mode === EventKind.Webinar;
  }

  get switches() {
    return this.#switches;
  }

  hasMicrophone = ({ record }: Member) => !this.isWebinar || hasMicrophone(record, this.#switches);
  hasCamera = ({ record }: Member) => !this.isWebinar || hasCamera(record, this.#switches);

  snapshot(): RoomSnapshot {
    return { webinarSwitches: this.#switches };
  }

  restore({ webinarSwitches }: RoomSnapshot) {
    this.#switches = webinarSwitches ?? this.#switches;
    this.#introduce();
  }

  get #hides() {
    return !this.#switches.enableShowParticipants;
  }

  /** Events of before this choice show it to all. */
  get #hidesLobby() {
    return !isOn(this.#room.event.visibleLobby ?? true);
  }

  #turn(me: Member | null, name: SwitchRequest, on: boolean) {
    this.#switches = { ...this.#switches, [switchOf[name]]: on };
    this.#introduce();
    this.#room.tellOthers(me, name, on);
    this.changed.call();
  }

  /** Who is known to more people than before comes in for them, who is known to fewer leaves. */
  #introduce() {
    const before = this.#standings;
    const { people, seesAll, isHidden } = this.#room;
    this.#standings = new Map(people.map((one) => [one, { seesAll: seesAll(one), isHidden: isHidden(one) }]));
    // Newcomers are told of by the room itself.
    const known = [...this.#standings].flatMap(([member, now]) => {
      const earlier = before.get(member);
      return earlier ? { member, now, earlier } : [];
    });
    if (known.every(({ now, earlier }) => now.seesAll === earlier.seesAll && now.isHidden === earlier.isHidden)) return;
    // All who saw and see as much as each other are told the same.
    const alike = Map.groupBy(known, ({ earlier, now }) => Number(earlier.seesAll) + 2 * Number(now.seesAll));
    for (const [kind, viewers] of alike) {
      const [sawAll, seesAll] = [kind % 2 === 1, kind >= 2];
      const news = known.flatMap(({ member: { record, id: peerId }, earlier, now }) => {
        const [knew, knows] = [sawAll || !earlier.isHidden, seesAll || !now.isHidden];
        if (knew === knows) return [];
        return [knows ? (["newPeer", record] as const) : (["peerClosed", { peerId }] as const)];
      });
      this.#room.tellAtOnce(
        viewers.map(({ member }) => member),
        news,
      );
    }
  }
}

export const panelists: Right = ({ record }) => isPanelist(record);

export const presentersOf = (room: Room) => room.people.filter(({ record }) => record.isWebinarPresenter);

/** Who was invited onto the stage and finds it full sits in the audience. To be called before anybody is seated. */
export function keepStageSmall(room: Room) {
  room.arrived.add(({ id, name, record }) => {
    if (!record.isWebinarPresenter || presentersOf(room).length <= mostPresenters) return;
    record.isWebinarPresenter = false;
    room.tellThose(hosts, "simpleGroupNotification", {
      notificationID: `fullStage_${id}`,
      message: `${name} was invited to present, and the stage is full.`,
      color: "orange",
    });
  });
}
