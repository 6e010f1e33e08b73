import { execFileSync } from "node:child_process";
import koffi from "koffi";

const newNetwork = 0x40000000;

/**
 * Puts this process, and what it starts from now on, into a network of its own, where the machine has an address beside
 * 127.0.0.1, as people's machines do. Ask `canMakeNetworks` before.
 */
export function enterOwnNetwork() {
  const unshare = koffi.load("libc.so.6").func("int unshare(int)") as (what: number) => number;
  if (unshare(newNetwork)) throw new Error("This process can't leave the machine's network");
  const steps = [
    "link set lo up",
    "link add home type veth peer name router",
    "link set home addrgenmode none", // another address would come a second later: browsers drop what they load
    "address add 10.77.1.5/24 dev home",
    "link set router up",
    "link set home up",
    "route add default dev home",
  ];
  for (const step of steps) execFileSync("ip", step.split(" "));
}
