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
import { hosts, type Member, onlyHost, others, panelists, personKeyOf } from "./member.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/** Where somebody is seen: by everybody, behind a locked lobby's door, or apart, in the lobby or the audience. */
type Place = "open" | "inside" | "apart";

/** Which places somebody is told of. */
const sights = {
  all: ["open", "inside", "apart"],
  /** For guests, when only hosts see the lobby. */
  room: ["open", "inside"],
  /** For people who wait: those who may let them in, and the others who wait. */
  lobby: ["open", "apart"],
  leaders: ["open"],
} satisfies Record<string, Place[]>;

interface Standing {
  place: Place;
  sight: keyof typeof sights;
  /** Whether they wait outside a locked lobby. */
  waits?: boolean;
}

const sees = ({ sight }: Standing, { place }: Standing) => (sights[sight] as Place[]).includes(place);

/**
 * Who is told of whom, and what a webinar's audience may send and write. The audience is told of nobody beside them,
 * unless the host allows it; people outside a locked lobby of hosts and of each other, or only of hosts.
 */
export class Audience implements Topic {
  /** Called when a switch or a role has changed what somebody may do. */
  readonly changed = new Listeners();
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #hearing: Hearing;
  #switches;
  /** Each person's standing, as the room was last told. */
  #standings = new Map<Member, Standing>();
  #isAnybodyHidden = false;

  constructor(room: Room, groups: Groups, hearing: Hearing) {
    this.#room = room;
    this.#groups = groups;
    this.#hearing = hearing;
    this.#switches = switchesOf(room.event);
    room.seesAll = (member) => this.#standingOf(member).sight === "all";
    room.isHidden = (member) => this.#isAnybodyHidden && this.#standingOf(member).place !== "open";
    room.sees = (reader, person) => sees(this.#standingOf(reader), this.#standingOf(person));
    hearing.changed.add(() => this.#introduce());
    room.arrived.add(() => this.#introduce());
    room.left.add((member) => this.#standings.delete(member));
    room.eventChanged.add((before) => {
      const [earlier, now] = [switchesOf(before), switchesOf(room.event)];
      for (const name of switchRequests)
        if (now[switchOf[name]] !== earlier[switchOf[name]]) this.#turn(null, name, now[switchOf[name]]);
      this.#introduce(); // the lobby may have become visible only to hosts
    });
    room.roleChanged.add(() => this.changed.call());
  }

  readonly rights = {
    updatePresenterVideoToggle: onlyHost,
    updateShowParticipantsToggle: onlyHost,
    updateParticipantsVideoToggle: onlyHost,
    updateParticipantsAudioToggle: onlyHost,
    updatePublicChatToggle: panelists,
    updateOneToOneChatToggle: onlyHost,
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

  /** Events from before this choice show the lobby to everybody. */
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

  /** Tells people of those whom they may know from now on, and that the others have left. */
  #introduce() {
    const before = this.#standings;
    this.#standings = new Map([...this.#room.members.values()].map((one) => [one, this.#standingNow(one)]));
    this.#isAnybodyHidden = [...this.#standings.values()].some(({ sight }) => sight !== "all");
    // Newcomers are left out: the room itself tells of them.
    const known = [...this.#standings].flatMap(([member, now]) => {
      const earlier = before.get(member);
      return earlier && !member.isViewer ? { member, now, earlier } : [];
    });
    if (known.every(({ now, earlier }) => now.sight === earlier.sight && now.place === earlier.place)) return;
    // People who were let in ask for everything. All others who see the same are told the same.
    const told = known.filter(({ earlier, now }) => !earlier.waits || now.waits);
    const alike = Map.groupBy(told, ({ earlier, now }) => `${earlier.sight} ${now.sight}`);
    for (const readers of alike.values()) {
      const [reader] = readers;
      const news = known.flatMap(({ member: { record, id: peerId }, earlier, now }) => {
        const [knew, knows] = [reader && sees(reader.earlier, earlier), reader && sees(reader.now, now)];
        if (knew === knows) return [];
        return [knows ? (["newPeer", record] as const) : (["peerClosed", { peerId }] as const)];
      });
      this.#room.tellAtOnce(
        readers.map(({ member }) => member),
        news,
      );
    }
    this.#room.sightChanged.call();
  }
}

/** The presenters, each once, on however many pages they are here. */
export const presentersOf = (room: Room) =>
  new Set(room.people.filter(({ record }) => record.isWebinarPresenter).map(personKeyOf));

/** Puts whoever was invited onto a full stage into the audience. To be called before anybody is seated. */
export function keepStageSmall(room: Room) {
  room.arrived.add(({ id, name, record }) => {
    if (!record.isWebinarPresenter || presentersOf(room).size <= mostPresenters) return;
    record.isWebinarPresenter = false;
    room.warnHosts(`fullStage_${id}`, `${name} was invited to present, and the stage is full.`);
  });
}
