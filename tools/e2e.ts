// Scenarios in real browsers: npm run e2e, or npm run e2e -- room for those whose file name has that word.
import "./test-environment.ts";
import { buildPage } from "./build.ts";
import { runChild } from "./child.ts";

await buildPage();
const wanted = process.argv.slice(2).map((word) => (word.startsWith("-") ? word : `/e2e/.*${word}`));
process.exit(await runChild("node_modules/.bin/playwright", ["test", "-c", "e2e", ...wanted]));
