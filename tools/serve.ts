// The local back end with the built page, for any browser.
import { buildPage } from "./build.ts";
import { LocalBackend } from "./local-backend.ts";
import { bringMediaProgram } from "./media-program.ts";

const mediaProgram = bringMediaProgram();
await buildPage();
await mediaProgram;
const backend = await LocalBackend.start();
console.log(`Vimo is ready at ${backend.url}`);
for (const end of ["SIGINT", "SIGTERM", "disconnect"]) process.once(end, () => void backend.stop());
process.channel?.unref();
