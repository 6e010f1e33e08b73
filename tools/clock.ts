/** Sets the clock ahead by milliseconds. It uses nothing outside itself, as pages get it as a script. */
export function setClock(ahead: number) {
  const real = Date;
  const now = () => real.now() + ahead;
  globalThis.Date = new Proxy(real, {
    construct: (target, values, made) => Reflect.construct(target, values.length ? values : [now()], made) as object,
    get: (target, name) => (name === "now" ? now : (Reflect.get(target, name) as unknown)),
  });
}

export const clockAhead = Number(process.env["CLOCK_AHEAD"] ?? 0);
