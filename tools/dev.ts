// Like serve, and the page is built again at each save.
import { rebuildOnSave } from "./build.ts";

await rebuildOnSave();
await import("../backend/main.ts");
