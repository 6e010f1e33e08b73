// What the app asks of the user's desktop.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { basename, dirname } from "node:path";
import { pathToFileURL } from "node:url";
import { findProgram } from "./programs.ts";
import { runProgram } from "./run-program.ts";

/** Opens a web or mail address with the program that the user has for it. */
export async function openExternal(url: string) {
  if (!/^(https?|mailto):/i.test(url)) throw new Error("Only web and email addresses open outside the app.");
  await openWithSystem(url.replaceAll('"', "%22"));
}

/** Shows the file selected in the file manager, or at least its folder. */
export async function showInFolder(path: string) {
  if (process.platform === "darwin") {
    await runProgram("open", ["-R", path]);
    return;
  }
  if (isWindows) {
    await start("explorer.exe", `/select,"${path}"`);
    return;
  }
  const manager = ["--session", "--dest=org.freedesktop.FileManager1", "--type=method_call", "--print-reply"];
  const call = ["/org/freedesktop/FileManager1", "org.freedesktop.FileManager1.ShowItems"];
  // A comma would begin the next file.
  const file = [`array:string:${pathToFileURL(path).href.replaceAll(",", "%2C")}`, "string:"];
  await runProgram("dbus-send", [...manager, ...call, ...file]).catch(() => openWithSystem(dirname(path)));
}

/** Shows a message if the app has no window for it. */
export async function messageBox(text: string) {
  console.error(text);
  const showInput =
    "Add-Type -AssemblyName PresentationFramework; [Windows.MessageBox]::Show([Console]::In.ReadToEnd(), 'Vimo')";
  const boxes: Record<string, string[]> = {
    zenity: ["--error", `--text=${text}`, "--no-markup"],
    kdialog: ["--error", text],
    xmessage: [text],
    osascript: ["-e", "on run words", "-e", "display alert (item 1 of words)", "-e", "end run", text],
    "powershell.exe": ["-NoProfile", "-Command", showInput],
  };
  const box = findProgram(...Object.keys(boxes));
  if (box) await runProgram(box, boxes[basename(box)] ?? [], 0, text).catch(() => {});
}

const isWindows = process.platform === "win32";

async function openWithSystem(target: string) {
  if (isWindows) return start("explorer.exe", `"${target}"`); // which would split it at commas
  return start(process.platform === "darwin" ? "open" : "xdg-open", target);
}

async function start(name: string, value: string) {
  const program = findProgram(name);
  if (!program) throw new Error("This computer has no program to open that with.");
  // Some desktops keep it running as long as what it opened.
  const opener = spawn(program, [value], { detached: true, stdio: "ignore", windowsVerbatimArguments: true });
  await once(opener, "spawn");
  opener.unref();
}
