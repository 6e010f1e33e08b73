import { spawn } from "node:child_process";
import { once } from "node:events";

/** Runs a program to its end and resolves with its exit code. Ending this process ends it too, after it tidied up. */
export async function runChild(program: string, args: string[], env = process.env) {
  const child = spawn(program, args, { stdio: "inherit", env });
  const end = () => child.kill("SIGINT");
  const signals = ["SIGINT", "SIGTERM", "SIGHUP"] as const;
  for (const signal of signals) process.on(signal, end);
  const [code] = (await once(child, "exit")) as [number | null];
  for (const signal of signals) process.off(signal, end);
  return code ?? 1;
}
