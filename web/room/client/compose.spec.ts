/*
 * Checks that compose merges injected services into one object: calls and writes on it reach the
 * real services, members that belong to a topic itself stay out, and a shared name is refused once
 * the object is constructed.
 */
import { Service } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { compose } from "./compose.ts";

@Service()
class Lights {
  #switched = 0;
  isOn = false;
  flip() {
    this.isOn = !this.isOn;
    this.#switched++;
  }
  get switched() {
    return this.#switched;
  }
  clear() {}
}

@Service()
class Doors {
  isOpen = false;
  clear() {}
}

@Service()
class OtherLights {
  isOn = true;
}

const made = <T>(type: new () => T) => TestBed.runInInjectionContext(() => new type());

it("shows the members of its topics as its own, and keeps what is theirs alone", () => {
  const house = made(compose(Lights, Doors));
  // Works detached because compose binds methods to their service; unbound, this would be
  // undefined here.
  const { flip } = house;
  flip();
  house.isOpen = true;
  expect(TestBed.inject(Lights).isOn).toBe(true);
  expect(TestBed.inject(Doors).isOpen).toBe(true);
  expect(house.switched).toBe(1);
  expect("clear" in house).toBe(false);
});

it("refuses two members of one name", () => {
  expect(() => made(compose(Lights, OtherLights))).toThrow('Two services have a member "isOn"');
});
