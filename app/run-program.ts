import { execFile, type ChildProcess } from "node:child_process";
import { basename } from "node:path";

const running = new Map<ChildProcess, NodeJS.Signals>();
process.on("exit", () => running.forEach((signal, child) => child.kill(signal)));

/** Lets a child process end with this one. One that tidies up before it ends needs SIGTERM. */
export function endWithUs<C extends ChildProcess>(child: C, signal: NodeJS.Signals = "SIGKILL") {
  running.set(child, signal);
  child.on("close", () => running.delete(child));
  return child;
}

/** Runs a program to its end and resolves with its output. Rejects if it is missing, fails or takes too long. */
export function runProgram(program: string, values: string[], timeout = 5000, input?: string): Promise<Buffer> {
  return new Promise((done, fail) => {
    const options = { timeout, encoding: "buffer", maxBuffer: 64 * 1024 * 1024 } as const;
    const child = endWithUs(
      execFile(program, values, options, (error, output, words) => {
        if (error) fail(new Error(`${basename(program)}: ${words.toString().trim() || error.message}`));
        else done(output);
      }),
    );
    child.stdin?.on("error", () => {});
    child.stdin?.end(input);
  });
}
