// Runs one of the project's commands, from a fresh clone on: plain JavaScript for whatever Node the machine has.
// It installs what is missing, then hands over to the project's own Node.
import { spawn, spawnSync } from "node:child_process";
import { accessSync, constants, existsSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { connect } from "node:net";
import { delimiter, join, resolve } from "node:path";
import { fileURLToPath } from "node:url";

const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
// npm leaves out packages that an older Node couldn't run, and says nothing.
if (major < 20 || major === 21 || (major === 20 && minor < 19) || (major === 22 && minor < 12)) {
  console.error(`Vimo needs Node 20.19, 22.12 or a newer one, from https://nodejs.org. This is ${process.version}.`);
  process.exit(1);
}

const [command, ...rest] = process.argv.slice(2);
process.chdir(fileURLToPath(new URL("..", import.meta.url)));

const isInUse = await runsHere();
process.env.FOLDER_IN_USE = isInUse ? "1" : "";
if (!packagesInstalled()) {
  if (isInUse) {
    console.error("Vimo runs from this folder, and would lose its packages. Quit Vimo to update it");
    process.exit(1);
  }
  console.log("Installing packages. This takes a minute or two…");
  const advice = "The packages could not be installed. Most come over the network: try again when it is there.";
  run("npm", ["ci", "--include=dev", "--no-audit", "--no-fund", "--loglevel=error"], { advice });
}
const bin = join(process.cwd(), "node_modules", "node", "bin");
// The one package that needs its install script. `.npmrc` forbids all others theirs.
if (!existsSync(bin)) run("npm", ["rebuild", "node", "--ignore-scripts=false", "--loglevel=error"]);
if (command !== "check") ensurePrograms();

// Behind a company's proxy npm finds its way by itself, but Node has to be told.
if (process.env.HTTPS_PROXY || process.env.https_proxy) {
  process.env.NODE_USE_ENV_PROXY ??= "1";
  const own = URL.canParse(process.env.VIMO_PUBLIC_URL) ? [new URL(process.env.VIMO_PUBLIC_URL).hostname] : [];
  const direct = [process.env.NO_PROXY ?? process.env.no_proxy, "localhost", "127.0.0.1", "::1", ...own];
  process.env.NO_PROXY = process.env.no_proxy = direct.filter(Boolean).join(",");
}

// Makes all programs of the project start in two thirds of the time.
process.env.NODE_COMPILE_CACHE ??= join(process.cwd(), "node_modules", ".cache", "node");
process.env.PATH = [bin, join(process.cwd(), "node_modules", ".bin"), process.env.PATH].join(delimiter);
const program = spawn(join(bin, process.platform === "win32" ? "node.exe" : "node"), [`tools/${command}.ts`, ...rest], {
  stdio: "inherit",
});
program.on("error", () => {
  console.error(
    "Vimo's own Node doesn't run here. On Linux it needs glibc, which Alpine doesn't have: take Debian or Ubuntu",
  );
  process.exit(1);
});
// A signal to end is passed on to the program. Ctrl+C reaches it by itself.
for (const signal of ["SIGTERM", "SIGHUP"]) process.on(signal, () => program.kill(signal));
process.on("SIGINT", () => {});
// npm ends only its shell, and says nothing to this process.
const { ppid: shell } = process;
if (process.env.npm_lifecycle_event) setInterval(() => process.ppid !== shell && program.kill(), 500);
program.on("exit", (status, signal) => process.exit(status ?? (signal === "SIGINT" ? 130 : 1)));

/** Whether a Vimo runs from this folder. Each one listens there, see `in-use.ts`. */
async function runsHere() {
  const folder = "dist/open";
  const names = existsSync(folder) ? readdirSync(folder) : [];
  const answers = names.map(
    (name) =>
      new Promise((answer) => {
        const asking = connect(process.platform === "win32" ? `\\\\.\\pipe\\${name}` : join(folder, name));
        asking.once("connect", () => {
          asking.destroy();
          answer(true);
        });
        asking.once("error", ({ code }) => {
          const isOfOthers = code === "EACCES";
          if (!isOfOthers) rmSync(join(folder, name), { force: true }); // it was killed
          answer(isOfOthers);
        });
      }),
  );
  return (await Promise.all(answers)).includes(true);
}

function packagesInstalled() {
  const hidden = "node_modules/.package-lock.json";
  if (!existsSync(hidden)) return false;
  const installed = JSON.parse(readFileSync(hidden, "utf8")).packages;
  const wanted = JSON.parse(readFileSync("package-lock.json", "utf8")).packages;
  return Object.entries(wanted).every(
    ([path, { version, optional }]) => path === "" || optional || installed[path]?.version === version,
  );
}

/** Installs missing programs of the system. What only tests need is installed only for them. */
function ensurePrograms() {
  const isLinux = process.platform === "linux";
  const isRoot = process.getuid?.() === 0;
  const canInstall = isRoot && onPath("apt-get");
  const isUbuntu = /^ID=ubuntu/m.test(readIfThere("/etc/os-release")); // it has browsers only as snaps
  const { chromium, ffmpeg } = JSON.parse(readFileSync("app/programs.json", "utf8"));
  const placesOf = ({ [process.platform]: places, linux }) =>
    (places ?? linux).map((place) => place.replace(/%(.+?)%/g, (_, name) => process.env[name] ?? ""));
  // A name, its package if that has another name, and where to look.
  const wanted = [{ name: "ffmpeg", setting: process.env.FFMPEG_BIN, places: placesOf(ffmpeg) }];
  if (!["serve", "dev"].includes(command))
    wanted.push({
      name: "chromium",
      setting: process.env.CHROME_BIN,
      places: placesOf(chromium),
      isPackage: isLinux && !isUbuntu,
    });
  if (["test", "e2e", "bench"].includes(command) && isLinux)
    wanted.push(
      { name: "Xvfb", package: "xvfb" },
      { name: "xprop", package: "x11-utils" },
      { name: "pgrep", package: "procps" },
      ...(isRoot ? [{ name: "tc", package: "iproute2" }] : []), // nobody else may make networks
    );
  const foundFfmpeg = placesOf(ffmpeg).find(onPath);
  if (foundFfmpeg) process.env.FFMPEG_BIN ||= foundFfmpeg; // the back end knows no other places
  const isMissing = ({ name, setting, places = [name] }) => !setting && !places.some(onPath);
  if (["test", "e2e"].includes(command) && canInstall) {
    const browsers = [
      ...(isUbuntu ? [] : [{ name: "firefox-esr", places: ["firefox-esr", "firefox"] }]),
      { name: "pulseaudio" }, // otherwise Firefox makes no sound
      { name: "webkit2gtk-driver", places: ["WebKitWebDriver"] },
    ];
    const packages = browsers.filter(isMissing).map(({ name }) => name);
    // Tests do without these if installing them would remove something from a desktop.
    if (packages.length) install(packages, packages.join(", "), { flags: ["--no-remove"], isNeeded: false });
  }
  const missing = wanted.filter(isMissing);
  if (!missing.length) return;
  const names = new Intl.ListFormat("en").format(missing.map(({ name }) => name));
  const packages = missing.flatMap(({ name, package: other, isPackage = true }) => (isPackage ? (other ?? name) : []));
  const ways = packages.length < missing.length ? ["get Google Chrome from https://www.google.com/chrome"] : [];
  if (packages.length && canInstall)
    install(packages, names, { advice: `Vimo needs ${names}, which could not be installed.` });
  else if (packages.length) {
    const installers = { darwin: "brew install", win32: "winget install" };
    const installer = onPath("apt-get") ? "sudo apt install" : installers[process.platform];
    ways.push(installer ? `run "${installer} ${packages.join(" ")}"` : `install ${packages.join(" ")}`);
  }
  if (!ways.length) return;
  console.error(`${command === "test" ? "Testing Vimo" : "Vimo"} needs ${names}. Please ${ways.join(", and ")}`);
  process.exit(1);
}

function install(packages, names, { flags = [], ...options }) {
  console.log(`Installing ${names}…`);
  spawnSync("apt-get", ["update", "-qq"], { stdio: "inherit" }); // without it, old lists may still do
  const quietly = ["-y", "-qq", "--no-install-recommends", "-o", "DPkg::Lock::Timeout=600"]; // others install too
  run("apt-get", ["install", ...quietly, ...flags, ...packages], {
    env: { DEBIAN_FRONTEND: "noninteractive" },
    ...options,
  });
}

function readIfThere(file) {
  return existsSync(file) ? readFileSync(file, "utf8") : "";
}

function onPath(program) {
  return (process.env.PATH ?? "").split(delimiter).some((folder) => {
    try {
      accessSync(resolve(folder, program), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}

function run(program, args, { env, advice, isNeeded = true } = {}) {
  const { status, signal } = spawnSync(program, args, {
    stdio: "inherit",
    env: { ...process.env, ...env },
    shell: process.platform === "win32" && program === "npm",
  });
  if (status && advice) console.error(advice);
  if (status !== 0 && isNeeded) process.exit(status ?? (signal === "SIGINT" ? 130 : 1));
}
