export default {
  forbidden: [
    {
      name: "buildings-meet-in-protocol",
      comment:
        "The page, the shell and the back end run apart: what they share crosses a wire and stands in protocol/.",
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
