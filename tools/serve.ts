// The local back end with the built page, for any browser.
import { buildPage } from "./build.ts";

await buildPage();
await import("../backend/main.ts");
