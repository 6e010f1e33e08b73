import { afterEach } from "vitest";
import { chooseZone, zoneOfDevice } from "./core/dates/zone.ts";

/** All specs share one page: none leaves its zone to the next. */
afterEach(() => chooseZone(zoneOfDevice()));
