// Like serve, and the page is built again at each save.
import { rebuildOnSave } from "./build.ts";
import { bringMediaProgram } from "./media-program.ts";

await Promise.all([bringMediaProgram(), rebuildOnSave()]);
await import("../backend/main.ts");
