import { knownZone } from "../../../protocol/time-zone.ts";

/** Zones whose cities have a new name. Browsers still list and use the old one. */
const renamed: Record<string, string> = {
  "Africa/Asmera": "Africa/Asmara",
  "America/Buenos_Aires": "America/Argentina/Buenos_Aires",
  "America/Catamarca": "America/Argentina/Catamarca",
  "America/Coral_Harbour": "America/Atikokan",
  "America/Cordoba": "America/Argentina/Cordoba",
  "America/Godthab": "America/Nuuk",
  "America/Indianapolis": "America/Indiana/Indianapolis",
  "America/Jujuy": "America/Argentina/Jujuy",
  "America/Louisville": "America/Kentucky/Louisville",
  "America/Mendoza": "America/Argentina/Mendoza",
  "Asia/Calcutta": "Asia/Kolkata",
  "Asia/Katmandu": "Asia/Kathmandu",
  "Asia/Rangoon": "Asia/Yangon",
  "Asia/Saigon": "Asia/Ho_Chi_Minh",
  "Atlantic/Faeroe": "Atlantic/Faroe",
  "Europe/Kiev": "Europe/Kyiv",
  "Pacific/Enderbury": "Pacific/Kanton",
  "Pacific/Ponape": "Pacific/Pohnpei",
  "Pacific/Truk": "Pacific/Chuuk",
};

/** The zone's name today, so that one zone isn't taken for two. */
export const zoneToday = (timeZone: string) => renamed[timeZone] ?? timeZone;

export const zoneOfDevice = () => zoneToday(knownZone(new Intl.DateTimeFormat().resolvedOptions().timeZone));

let chosen = zoneOfDevice();

/** The zone in which every screen shows its times. `AppState` sets it to the user's. */
export const chosenZone = () => chosen;
export const chooseZone = (timeZone: string) => {
  chosen = timeZone;
};
