import { EventKind, isOn } from "../../protocol/enumerations.ts";
import {
  type audience,
  hasCamera,
  hasMicrophone,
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
import { host, hosts, type Member, others, panelists, personKeyOf } from "./member.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/** Before everybody's eyes, behind a locked lobby's door, or in the lobby or the audience. */
type Place = "open" | "inside" | "apart";

/** Of whom someone is told. */
const sights = {
  all: ["open", "inside", "apart"],
  /** The lobby is for hosts' eyes. */
  room: ["open", "inside"],
  /** From outside the door: those who may open it, and who waits too. */
  lobby: ["open", "apart"],
  leaders: ["open"],
} satisfies Record<string, Place[]>;

interface Standing {
  place: Place;
  sight: keyof typeof sights;
  /** Outside a locked lobby's door. */
  waits?: boolean;
}

const sees = ({ sight }: Standing, { place }: Standing) => (sights[sight] as Place[]).includes(place);

/**
 * Who is told of whom: a webinar's audience of nobody beside them, unless the host lets them; who waits outside a
 * locked lobby of nobody inside but hosts. And what a webinar's audience sends and writes.
 */
export class Audience implements Topic {
  /** By a switch or a role, somebody may do something else than before. */
  readonly changed = new Listeners();
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #hearing: Hearing;
  #switches;
  /** As the room was last told. */
  #standings = new Map<Member, Standing>();
  #isAnybodyHidden = false;

  constructor(room: Room, groups: Groups, hearing: Hearing) {
    this.#room = room;
    this.#groups = groups;
    this.#hearing = hearing;
    this.#switches = switchesOf(room.event);
    room.seesAll = (member) => this.#standingOf(member).sight === "all";
    room.isHidden = (member) => this.#isAnybodyHidden && this.#standingOf(member).place !== "open";
    room.sees = (viewer, person) => sees(this.#standingOf(viewer), this.#standingOf(person));
    hearing.changed.add(() => this.#introduce());
    room.arrived.add(() => this.#introduce());
    room.left.add((member) => this.#standings.delete(member));
    room.eventChanged.add((before) => {
      const [earlier, now] = [switchesOf(before), switchesOf(room.event)];
      for (const name of switchRequests)
        if (now[switchOf[name]] !== earlier[switchOf[name]]) this.#turn(null, name, now[switchOf[name]]);
      this.#introduce(); // the lobby may be for hosts' eyes now
    });
    room.roleChanged.add(() => this.changed.call());
  }

  readonly rights = {
    updatePresenterVideoToggle: host,
    updateShowParticipantsToggle: host,
    updateParticipantsVideoToggle: host,
    updateParticipantsAudioToggle: host,
    updatePublicChatToggle: panelists,
    updateOneToOneChatToggle: host,
    updateQAToggle: panelists,
  } satisfies Rights<typeof audience.requests>;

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
    this.#room.tellThose(others(me), name, on);
    this.changed.call();
  }

  #standingOf(member: Member) {
    return this.#standings.get(member) ?? this.#standingNow(member);
  }

  #standingNow(member: Member): Standing {
    if (this.isWebinar) {
      const seesAll = !this.#hides || panelists(member);
      const isHeard = this.#hearing.sound.micPeerId === member.id;
      return { place: seesAll || isHeard ? "open" : "apart", sight: seesAll ? "all" : "leaders" };
    }
    const { features, list } = this.#groups;
    if (hosts(member) || (!features.lockLobby && !this.#hidesLobby)) return { place: "open", sight: "all" };
    const place = list.of(member.id) ? "inside" : "apart";
    if (this.#groups.isWaiting(member)) return { place, sight: this.#hidesLobby ? "leaders" : "lobby", waits: true };
    return { place, sight: this.#hidesLobby ? "room" : "all" };
  }

  /** Who is known to more people than before comes in for them, who is known to fewer leaves. */
  #introduce() {
    const before = this.#standings;
    this.#standings = new Map([...this.#room.members.values()].map((one) => [one, this.#standingNow(one)]));
    this.#isAnybodyHidden = [...this.#standings.values()].some(({ sight }) => sight !== "all");
    // Newcomers are told of by the room itself.
    const known = [...this.#standings].flatMap(([member, now]) => {
      const earlier = before.get(member);
      return earlier && !member.isViewer ? { member, now, earlier } : [];
    });
    if (known.every(({ now, earlier }) => now.sight === earlier.sight && now.place === earlier.place)) return;
    // Who was let in asks for all there is. All others who saw and see as much as each other are told the same.
    const told = known.filter(({ earlier, now }) => !earlier.waits || now.waits);
    const alike = Map.groupBy(told, ({ earlier, now }) => `${earlier.sight} ${now.sight}`);
    for (const viewers of alike.values()) {
      const [viewer] = viewers;
      const news = known.flatMap(({ member: { record, id: peerId }, earlier, now }) => {
        const [knew, knows] = [viewer && sees(viewer.earlier, earlier), viewer && sees(viewer.now, now)];
        if (knew === knows) return [];
        return [knows ? (["newPeer", record] as const) : (["peerClosed", { peerId }] as const)];
      });
      this.#room.tellAtOnce(
        viewers.map(({ member }) => member),
        news,
      );
    }
    this.#room.sightChanged.call();
  }
}

/** Each once, on however many pages they are here. */
export const presentersOf = (room: Room) =>
  new Set(room.people.filter(({ record }) => record.isWebinarPresenter).map(personKeyOf));

/** Who was invited onto the stage and finds it full sits in the audience. To be called before anybody is seated. */
export function keepStageSmall(room: Room) {
  room.arrived.add(({ id, name, record }) => {
    if (!record.isWebinarPresenter || presentersOf(room).size <= mostPresenters) return;
    record.isWebinarPresenter = false;
    room.tellThose(hosts, "simpleGroupNotification", {
      notificationID: `fullStage_${id}`,
      message: `${name} was invited to present, and the stage is full.`,
      color: "orange",
    });
  });
}
