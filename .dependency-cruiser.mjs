import { readdirSync, readFileSync } from "node:fs";

/** What a feature of the page takes from others, beside core/ and room/: `captions: ["recording"]`. */
const borrowed = {
  captions: ["recording"],
  cricket: ["studio", "watchparty"],
  events: ["account", "public", "recording"],
  gaming: ["studio"],
  studio: ["watchparty"],
  trivia: ["chat", "watchparty"],
  webinar: ["captions", "chat", "polls", "recording", "studio"],
  "webinar-pages": ["account", "events", "public"],
};

const features = readdirSync("web", { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && entry.name !== "core" && entry.name !== "room")
  .map(({ name }) => name);

/** The files of the room's topics, in their order. */
const topicList = readFileSync("web/room/topic-list.ts", "utf8");
const topics = /const topics = \[([^\]]+)/
  .exec(topicList)[1]
  .match(/\w+/g)
  .map((name) => new RegExp(`\\b${name}\\b.* from "\\.{1,2}/(.+)"`).exec(topicList)[1]);

export default {
  forbidden: [
    ...topics.slice(0, -1).map((file, place) => ({
      name: `${file}-uses-topics-above-it`,
      comment: "The topics of topic-list.ts stand lowest first: one below still has what was before a lost connection.",
      severity: "error",
      from: { path: `/${file}$` },
      to: { path: `/(${topics.slice(place + 1).join("|")})$`, dependencyTypesNot: ["type-only"] },
    })),
    {
      name: "programs-meet-in-protocol",
      comment:
        "The page, the desktop app and the back end run apart: what they share crosses a wire and stands in protocol/.",
      severity: "error",
      from: { path: "^(web|app|backend|protocol)/" },
      to: { path: "^(web|app|backend|e2e|tools)/", pathNot: "^$1/" },
    },
    {
      name: "core-knows-no-feature",
      comment: "core/ is below every feature; a feature that it needs reports to a service of core/.",
      severity: "error",
      from: { path: "^web/core/" },
      to: { path: "^web/", pathNot: "^web/core/" },
    },
    ...features.map((name) => ({
      name: `${name}-stays-apart`,
      comment:
        "What two features need stands in core/ or room/. One that builds on another says so in the table above.",
      severity: "error",
      from: { path: `^web/${name}/` },
      to: { path: "^web/[^/]+/", pathNot: `^web/(${["core", "room", name, ...(borrowed[name] ?? [])].join("|")})/` },
    })),
    {
      name: "room-client-knows-no-feature",
      comment:
        "What a feature needs of the room its own topic hears; what the room needs to know of it stands in RoomSession.",
      severity: "error",
      from: { path: "^web/room/client/" },
      to: { path: "^web/", pathNot: "^web/(core|room)/" },
    },
    {
      name: "topics-are-below-the-room-client",
      comment: "The room client is composed of topics and their state services, so they cannot import it.",
      severity: "error",
      from: { path: "^web/(room/client/|.+-(topic|service)\\.ts$)" },
      to: { path: "^web/room/room-client\\.ts$", reachable: true },
    },
    {
      name: "no-circles",
      comment: "Move what both need below both.",
      severity: "error",
      from: {},
      to: { circular: true },
    },
  ],
  options: {
    tsPreCompilationDeps: true,
    exclude: { path: "\\.spec\\.ts$" },
    doNotFollow: { path: "node_modules" },
    enhancedResolveOptions: { extensions: [".ts", ".js", ".mjs"] },
  },
};
