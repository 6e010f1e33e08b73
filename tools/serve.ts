// The local back end with the built page, for any browser.
import "./expect-settings.ts";
import { buildPage } from "./build.ts";
import { useFolder } from "./in-use.ts";
import { LocalBackend } from "./local-backend.ts";
import { bringMediaProgram } from "./media-program.ts";

const mediaProgram = bringMediaProgram();
await buildPage({ replaces: false });
useFolder();
await mediaProgram;
const backend = await LocalBackend.start();
console.log(`Vimo is ready at ${backend.url}`);
for (const end of ["SIGINT", "SIGTERM", "disconnect"]) process.on(end, () => void backend.stop());
process.channel?.unref();
