/*
 * Keeps track of which of a webinar's documents are shared with the room, and tells the others
 * when that changes. Names and files stay in the platform's store under the room's id, while the
 * class holds just the ids of shared ones. A snapshot combines the two, so after a restart both
 * have to be restored.
 */
import * as v from "valibot";
import type { documents } from "../../protocol/room/documents.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { storedDocument } from "../webinar/webinar-documents.ts";
import { answersAudience, type Member, others } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/** The documents that everybody in a webinar may download. */
export class Documents implements Topic {
  readonly #room: Room;
  readonly #documents: RoomPlatform["webinarDocuments"];
  #shared = new Set<number>();

  constructor(room: Room, { webinarDocuments }: RoomPlatform) {
    this.#room = room;
    this.#documents = webinarDocuments;
    // The store comes from outside the room, so closing has to clear this room's documents there.
    room.closed.add(() => webinarDocuments.forget(room.id));
  }

  readonly rights = {
    updateMakePublicDoc: answersAudience,
  } satisfies Rights<typeof documents.requests>;

  readonly requests = {
    updateMakePublicDoc: (me, { id, name, ispublic }) => {
      const document = this.#documents.get(this.#room.id, id);
      // Withdrawing needs no file, so it works even for a document that the store no longer knows.
      if (ispublic && !document?.file) refuse("This document has not arrived. Share it again.", "NO_FILE");
      // A repeated request ends here, and nobody is told twice.
      if (ispublic === this.#shared.has(id)) return;
      if (ispublic) this.#shared.add(id);
      else this.#shared.delete(id);
      const action = ispublic ? "add" : "remove";
      this.#room.tellThose(others(me), "updateMakePublicDoc", {
        id,
        name: document?.name ?? name,
        action,
        peerName: me.name,
      });
    },
  } satisfies Handlers<typeof documents.requests, Member>;

  snapshot(): RoomSnapshot {
    const shared = this.#documents.of(this.#room.id).filter(({ id }) => this.#shared.has(id));
    return { WebinarDocData: shared.map(({ id, name }) => ({ id, name })) };
  }

  /**
   * Includes documents that aren't shared, so they outlast a restart too.
   */
  keep() {
    return this.#documents.of(this.#room.id);
  }

  restore({ WebinarDocData = [] }: RoomSnapshot, kept: unknown) {
    this.#shared = new Set(WebinarDocData.map(({ id }) => id));
    this.#documents.restore(v.parse(v.optional(v.array(storedDocument), []), kept));
  }
}
