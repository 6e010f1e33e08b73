// The app's end of the page's bridge: each operation's values are checked before its handler sees them.
import * as v from "valibot";
import { bridgeArguments, type BridgeCall, type DesktopBridge } from "../protocol/bridge.ts";
import type { AppWindow } from "./webshell/web-shell.ts";

export type BridgeHandlers = {
  [N in BridgeCall]: (
    window: AppWindow,
    ...values: v.InferOutput<(typeof bridgeArguments)[N]>
  ) => Awaited<ReturnType<DesktopBridge[N]>> | ReturnType<DesktopBridge[N]>;
};

export async function answerCall(handlers: BridgeHandlers, window: AppWindow, name: string, values: unknown[]) {
  if (!isBridgeCall(name)) throw new Error(`The desktop app has no operation "${name}".`);
  const handler = handlers[name] as (window: AppWindow, ...values: unknown[]) => unknown;
  return await handler(window, ...v.parse(bridgeArguments[name], values));
}

const isBridgeCall = (name: string): name is BridgeCall => Object.hasOwn(bridgeArguments, name);
