// What tests and benchmarks find around them, whoever starts them. Import it before all others.

/** No setting of the shell brings a test to a real platform, mail server or paid service. */
for (const name of Object.keys(process.env))
  if (name.startsWith("VIMO_") && name !== "VIMO_MEDIA") Reflect.deleteProperty(process.env, name);

/** Half an hour off, with summer time: what takes one zone for another turns red. Another can be named. */
process.env["TZ"] ||= "America/St_Johns";
