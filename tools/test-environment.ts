// What tests and benchmarks find around them, whoever starts them. Import it before all others.

/**
 * Removes the settings of whoever starts them, so that no test reaches a real platform, mail server or paid service.
 */
for (const name of Object.keys(process.env))
  if (name.startsWith("VIMO_") && !["VIMO_MEDIA", "VIMO_TURNS"].includes(name))
    Reflect.deleteProperty(process.env, name);

/** Half an hour off, with summer time, so that a mix-up of zones turns red. Another zone can be named. */
process.env["TZ"] ||= "America/St_Johns";

/** `CLOCK=2027-07-14T23:00 npm run e2e` plays on a summer evening. */
const { CLOCK, CLOCK_AHEAD } = process.env;
if (CLOCK && !CLOCK_AHEAD) {
  process.env["CLOCK_AHEAD"] = String(Date.parse(CLOCK) - Date.now());
  process.env["NODE_OPTIONS"] = `--import=${new URL("clock-ahead.ts", import.meta.url).href}`;
}
