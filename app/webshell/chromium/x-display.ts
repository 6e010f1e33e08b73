// What a program may ask of an X display, over the display's own socket.
import { once } from "node:events";
import { connect, type Socket } from "node:net";
import { runProgram } from "../../run-program.ts";

/** Numbers of the X protocol. */
const ask = { attributes: 3, geometry: 14, tree: 15, atom: 16, property: 20, extension: 98 };
const composite = { version: 0, redirect: 1 };
const automatic = 0; // the display goes on drawing the window on the screen
const viewable = 2;
const errorPacket = 0;
const answerPacket = 1;
const longestProperty = 256;

export interface WindowSight {
  width: number;
  height: number;
  /** The widths of the shadows that the window draws around itself. */
  shadows: { left: number; right: number; top: number; bottom: number };
  /** Whether the window is neither minimised nor on another desktop. */
  isShown: boolean;
}

export class XDisplay {
  readonly #socket: Socket;
  readonly #root: number;
  readonly #waiting = new Map<number, PromiseWithResolvers<Buffer>>();
  readonly #atoms = new Map<string, Promise<number>>();
  #asked = 0;
  #received = Buffer.alloc(0);

  constructor(socket: Socket, root: number) {
    this.#socket = socket;
    this.#root = root;
    socket.on("data", (data) => this.#receive(data));
    socket.on("close", () => {
      for (const { reject } of this.#waiting.values()) reject(new Error("The X display is gone."));
      this.#waiting.clear();
    });
  }

  /** Connects to the display. Rejects if there is none on this machine. */
  static async open(display = process.env.DISPLAY ?? "") {
    const number = /^(?:unix)?:(\d+)/.exec(display)?.[1];
    if (!number) throw new Error("There is no X display on this machine.");
    const { name, key } = await readCookie(display);
    const socket = connect(`/tmp/.X11-unix/X${number}`);
    socket.on("error", () => {}); // told by the end
    socket.write(Buffer.concat([words16(0x6c, 11, 0, name.length, key.length, 0), padded(name), padded(key)]));
    const ended = once(socket, "close").then(() => Promise.reject(new Error("The X display doesn't answer.")));
    ended.catch(() => {}); // later it is told to whoever waits
    let welcome = Buffer.alloc(0);
    while (welcome.length < 8 || welcome.length < 8 + 4 * welcome.readUInt16LE(6)) {
      const [part] = (await Promise.race([once(socket, "data"), ended])) as [Buffer];
      welcome = Buffer.concat([welcome, part]);
      if (welcome[0] !== 1) throw new Error("The X display turns us away.");
    }
    const [makerLength, formats] = [welcome.readUInt16LE(24), welcome.readUInt8(29)];
    return new XDisplay(socket, welcome.readUInt32LE(40 + Math.ceil(makerLength / 4) * 4 + 8 * formats));
  }

  [Symbol.dispose]() {
    this.#socket.destroy();
  }

  /** Finds a window by its title in the whole tree, as window managers put frames around windows. */
  async findWindow(title: string, within = this.#root): Promise<number | undefined> {
    const tree = await this.#ask(ask.tree, 0, [within]);
    for (let place = 32; place < tree.length; place += 4) {
      const window = tree.readUInt32LE(place);
      const isIt = (await this.#property(window, "_NET_WM_NAME").catch(() => null))?.toString() === title;
      const found = isIt ? window : await this.findWindow(title, window).catch(() => undefined); // closed meanwhile
      if (found) return found;
    }
    return undefined;
  }

  /** Makes the display keep the window's whole picture, even if others cover it, until this connection ends. */
  async keepWhole(window: number) {
    const extension = await this.#ask(ask.extension, 0, [9], "Composite");
    if (!extension[8]) throw new Error("The X display doesn't keep pictures of windows.");
    const opcode = extension.readUInt8(9);
    await this.#ask(opcode, composite.version, [0, 4]);
    this.#send(opcode, composite.redirect, [window, automatic]);
  }

  async look(window: number): Promise<WindowSight> {
    const [geometry, attributes, state, extents, hidden] = await Promise.all([
      this.#ask(ask.geometry, 0, [window]),
      this.#ask(ask.attributes, 0, [window]),
      this.#property(window, "_NET_WM_STATE"),
      this.#property(window, "_GTK_FRAME_EXTENTS"),
      this.#atom("_NET_WM_STATE_HIDDEN"),
    ]);
    const [left = 0, right = 0, top = 0, bottom = 0] = numbers(extents);
    return {
      width: geometry.readUInt16LE(16),
      height: geometry.readUInt16LE(18),
      shadows: { left, right, top, bottom },
      isShown: attributes[26] === viewable && !numbers(state).includes(hidden),
    };
  }

  async #property(window: number, name: string) {
    const answer = await this.#ask(ask.property, 0, [window, await this.#atom(name), 0, 0, longestProperty]);
    const bytes = (answer.readUInt8(1) / 8) * answer.readUInt32LE(16);
    return answer.subarray(32, 32 + bytes);
  }

  #atom(name: string) {
    const known = this.#atoms.get(name);
    const atom = known ?? this.#ask(ask.atom, 0, [name.length], name).then((answer) => answer.readUInt32LE(8));
    this.#atoms.set(name, atom);
    return atom;
  }

  #ask(opcode: number, detail: number, values: number[], text = "") {
    const answer = Promise.withResolvers<Buffer>();
    if (this.#socket.destroyed) answer.reject(new Error("The X display is gone."));
    else this.#waiting.set(this.#send(opcode, detail, values, text), answer);
    return answer.promise;
  }

  /** Sends a request and returns its number, by which its answer is known. */
  #send(opcode: number, detail: number, values: number[], text = "") {
    const body = Buffer.concat([Buffer.from(Uint32Array.from(values).buffer), padded(Buffer.from(text))]);
    this.#socket.write(Buffer.concat([Buffer.from([opcode, detail]), words16(1 + body.length / 4), body]));
    return (this.#asked = (this.#asked + 1) & 0xffff);
  }

  #receive(data: Buffer) {
    this.#received = Buffer.concat([this.#received, data]);
    while (this.#received.length >= 32) {
      const kind = this.#received[0];
      const length = 32 + (kind === answerPacket ? 4 * this.#received.readUInt32LE(4) : 0);
      if (this.#received.length < length) return;
      const packet = this.#received.subarray(0, length);
      this.#received = this.#received.subarray(length);
      const number = packet.readUInt16LE(2);
      const answer = this.#waiting.get(number);
      if (kind !== answerPacket && kind !== errorPacket) continue; // an event
      this.#waiting.delete(number);
      if (kind === answerPacket) answer?.resolve(packet);
      else answer?.reject(new Error(`The X display refuses: ${String(packet[1])}`));
    }
  }
}

const words16 = (...values: number[]) => Buffer.from(Uint16Array.from(values).buffer);
const padded = (bytes: Buffer) => Buffer.concat([bytes, Buffer.alloc(-bytes.length & 3)]);
const numbers = (bytes: Buffer) =>
  Array.from({ length: bytes.length / 4 }, (_, index) => bytes.readUInt32LE(4 * index));

/** The key to the display, or an empty one, as many displays let their own user in without it. */
async function readCookie(display: string) {
  const list = await runProgram("xauth", ["list", display]).catch(() => "");
  const [, name = "", key = ""] = list.toString().split("\n", 1)[0]?.trim().split(/\s+/) ?? [];
  return { name: Buffer.from(name), key: Buffer.from(key, "hex") };
}
