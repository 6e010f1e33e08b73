// Ends a start with a wrong setting before anything is built, and says what is wrong. Import it before all others.
import { settingsOf, unknownSettings, WrongSetting } from "../backend/settings.ts";

export const settings = expectSettings();

function expectSettings() {
  for (const line of unknownSettings(process.env)) console.warn(line);
  try {
    return settingsOf(process.env);
  } catch (error) {
    if (!(error instanceof WrongSetting)) throw error;
    console.error(error.message);
    process.exit(1);
  }
}
