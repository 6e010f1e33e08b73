import {
  type CountryCode,
  getCountries,
  getCountryCallingCode,
  parsePhoneNumberFromString,
} from "libphonenumber-js/min";
import { languagesOfUser } from "./languages.ts";

export interface Country {
  region: CountryCode;
  name: string;
  /** The country's code: "+46". */
  code: string;
}

const names = new Intl.DisplayNames("en", { type: "region" });

export const countries: Country[] = getCountries()
  .map((region) => ({ region, name: names.of(region) ?? region, code: `+${getCountryCallingCode(region)}` }))
  .sort((one, other) => one.name.localeCompare(other.name));

/** The country in the browser's language, or the one where most people speak it. */
export function countryOfUser() {
  const [language] = languagesOfUser();
  const region = language && new Intl.Locale(language).maximize().region;
  return (countries.find((country) => country.region === region) ??
    countries.find((country) => country.region === "IN")) as Country;
}

/** A number such as "+46701740605", from one typed with or without the country's code; empty when it isn't one. */
export function phoneNumber(typed: string, { region }: Pick<Country, "region">) {
  const number = parsePhoneNumberFromString(typed, region);
  return number?.isValid() ? number.number : "";
}

/** A number as people read it: "+46 70 174 06 05". */
export const readableNumber = (number: string) => parsePhoneNumberFromString(number)?.formatInternational() ?? number;
