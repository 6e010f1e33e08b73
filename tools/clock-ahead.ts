// Loaded before each program that tests start, when they have a clock of their own.
import { clockAhead, setClock } from "./clock.ts";

setClock(clockAhead);
