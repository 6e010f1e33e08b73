import { History } from "../../core/history.ts";
import type { Design, StreamElement } from "./stream-element.ts";

const mostSteps = 60;

export type StackingMove = "front" | "back" | "forward" | "backward";

/** A change of an element. It can't change the kind. Fields of `data` that it leaves out stay. */
export type ElementChange = Partial<Omit<StreamElement, "id" | "type" | "data">> & { data?: Readonly<object> };

const has = (record: object, fields: object) =>
  Object.entries(fields).every(([key, value]) => (record as Readonly<Record<string, unknown>>)[key] === value);

/** Elements from back to front. */
export const stacked = (elements: Design) => [...elements].sort((one, other) => one.z - other.z);

/** A stream design while it is edited. Each change makes a new list, with unchanged elements as the same objects. */
export class StreamDesignDraft {
  readonly history = new History<Design>(mostSteps);
  elements: Design;

  constructor(elements: Design = []) {
    this.elements = elements;
  }

  get topZ() {
    return Math.max(0, ...this.elements.map(({ z }) => z));
  }

  get = (id: string | null) => this.elements.find((element) => element.id === id) ?? null;

  /** Adds an element on top of all others. */
  add<Element extends StreamElement>(element: Element): Element {
    const added = { ...element, z: this.topZ + 1 };
    this.#change([...this.elements, added]);
    return added;
  }

  /** Changes an element. Changes with the same name are undone together. */
  update(id: string, { data, ...fields }: ElementChange, name: string | null = null) {
    const element = this.get(id);
    if (!element || (has(element, fields) && has(element.data, data ?? {}))) return;
    const changed = { ...element, ...fields, ...(data && { data: { ...element.data, ...data } }) } as StreamElement;
    this.#change(
      this.elements.map((one) => (one === element ? changed : one)),
      name,
    );
  }

  remove(id: string) {
    this.#change(this.elements.filter((element) => element.id !== id));
  }

  duplicate(id: string) {
    const element = this.get(id);
    if (!element) return null;
    return this.add({
      ...element,
      id: `${element.type}-${Date.now().toString(36)}-copy`,
      name: `${element.name} copy`,
      x: Math.min(0.95, element.x + 0.02),
      y: Math.min(0.95, element.y + 0.02),
      locked: false,
    });
  }

  reorder(id: string, move: StackingMove) {
    const order = stacked(this.elements);
    const from = order.findIndex((element) => element.id === id);
    const [element] = order.splice(from, 1);
    if (from < 0 || !element) return;
    const to = { front: order.length, back: 0, forward: from + 1, backward: Math.max(0, from - 1) }[move];
    order.splice(to, 0, element);
    this.#change(order.map((one, z) => ({ ...one, z })));
  }

  undo() {
    this.elements = this.history.undo(this.elements);
  }
  redo() {
    this.elements = this.history.redo(this.elements);
  }

  #change(elements: Design, name: string | null = null) {
    this.history.record(this.elements, name);
    this.elements = elements;
  }
}
