import { afterEach } from "vitest";
import { chooseZone, zoneOfDevice } from "./core/dates/zone.ts";

/** All specs share one page, so each gives its time zone back. */
afterEach(() => chooseZone(zoneOfDevice()));
