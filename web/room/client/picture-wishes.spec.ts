import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { idOf, roomWith } from "../room-fixture.ts";
import { PictureWishes } from "./picture-wishes.ts";

it("asks for the largest picture that anybody wishes, and for a smaller one when that wish ends", async () => {
  const { room, socket } = roomWith("Ana");
  room.PS_peersVideoConsumers[idOf("Ana")] = { id: "c1", track: {} as never };
  const wishes = TestBed.inject(PictureWishes);
  const asked = () =>
    socket.asked.flatMap(([name, payload]) =>
      name === "setConsumerPreferredLayers" ? [(payload as { spatialLayer: number }).spatialLayer] : [],
    );
  wishes.wish(idOf("Ana"), { camera: 1 });
  const endLarge = wishes.wish(idOf("Ana"), { camera: 3 });
  wishes.wish(idOf("Ana"), { camera: 2 });
  expect(asked().at(-1)).toBe(2);
  endLarge();
  endLarge();
  await expect.poll(() => asked().at(-1)).toBe(1);
});
