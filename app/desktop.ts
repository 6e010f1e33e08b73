// What the shell asks of the user's desktop.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { dirname } from "node:path";
import { pathToFileURL } from "node:url";
import { findProgram } from "./programs.ts";
import { runProgram } from "./run-program.ts";

/** Opens a web or mail address where the user opens such addresses. */
export async function openExternal(url: string) {
  if (!/^(https?|mailto):/i.test(url)) throw new Error("Only web and mail addresses open outside the app.");
  await openWithSystem(url);
}

/** Shows the file selected in the file manager, or at least its folder. */
export async function showInFolder(path: string) {
  if (process.platform === "darwin") {
    await runProgram("open", ["-R", path]);
    return;
  }
  const manager = ["--session", "--dest=org.freedesktop.FileManager1", "--type=method_call", "--print-reply"];
  const call = ["/org/freedesktop/FileManager1", "org.freedesktop.FileManager1.ShowItems"];
  // A comma would begin the next file.
  const file = [`array:string:${pathToFileURL(path).href.replaceAll(",", "%2C")}`, "string:"];
  await runProgram("dbus-send", [...manager, ...call, ...file]).catch(() => openWithSystem(dirname(path)));
}

/** A message when there is no window of ours to show it in. */
export async function messageBox(text: string) {
  console.error(text);
  const box = findProgram("zenity", "kdialog", "xmessage");
  if (!box) return;
  const values = { zenity: ["--error", `--text=${text}`, "--no-markup"], kdialog: ["--error", text] };
  const name = box.split("/").at(-1) as keyof typeof values;
  await runProgram(box, values[name] ?? [text], 0).catch(() => {});
}

async function openWithSystem(target: string) {
  const program = findProgram(process.platform === "darwin" ? "open" : "xdg-open");
  if (!program) throw new Error("This computer has no program to open that with.");
  // Some desktops keep it running as long as what it opened.
  const opener = spawn(program, [target], { detached: true, stdio: "ignore" });
  await once(opener, "spawn");
  opener.unref();
}
