/*
 * Holds the ids of the questions drawn for the next game and shows them only to whoever hosts the
 * trivia. A request replaces the ids as a whole, and an empty list gives them up. The ids last
 * until the game is over or the room closes, when the platform is told to forget the drawn
 * questions too.
 */
import type { randomSet } from "../../protocol/room/random-set.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { type Member, triviaHost } from "./member.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/** The questions that were drawn for this event's next game, for whoever hosts its trivia. */
export class RandomSet implements Topic {
  readonly #room: Room;
  readonly #platform: RoomPlatform;
  #questionIds: string[] = [];

  constructor(room: Room, platform: RoomPlatform) {
    this.#room = room;
    this.#platform = platform;
    room.closed.add(() => platform.forgetDrawnQuestions(room.event));
    // Somebody who becomes the trivia host has missed earlier notices, so the ids are sent again.
    room.roleChanged.add((member) => {
      if (triviaHost(member)) this.#tellTriviaHost();
    });
  }

  readonly rights = {
    playVimoriaQuestionIdArray: triviaHost,
  } satisfies Rights<typeof randomSet.requests>;

  readonly requests = {
    playVimoriaQuestionIdArray: (_me, { playVimoriaPanelQuestionIdArray }) => {
      // An empty list has to reach the platform as well, which merely storing it wouldn't do.
      if (!playVimoriaPanelQuestionIdArray.length) return this.forget();
      this.#questionIds = playVimoriaPanelQuestionIdArray;
      this.#tellTriviaHost();
    },
  } satisfies Handlers<typeof randomSet.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    // Other members get an empty object, so that nobody learns the coming questions by joining.
    return !me || triviaHost(me) ? this.#ids : {};
  }

  restore({ playVimoriaPanelQuestionIdArray = [] }: RoomSnapshot) {
    this.#questionIds = playVimoriaPanelQuestionIdArray;
  }

  /** Deletes drawn questions when their game is over or given up. */
  forget() {
    this.#questionIds = [];
    this.#platform.forgetDrawnQuestions(this.#room.event);
    this.#tellTriviaHost();
  }

  get #ids() {
    return { playVimoriaPanelQuestionIdArray: this.#questionIds };
  }

  #tellTriviaHost() {
    this.#room.tellThose(triviaHost, "playVimoriaQuestionIdArrayChanged", this.#ids);
  }
}
