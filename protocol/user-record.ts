import * as v from "valibot";

export const userRecord = v.object({
  id: v.number(),
  firstName: v.string(),
  lastName: v.string(),
  email: v.string(),
  mobileNumber: v.nullish(v.string()),
  isEmailVerify: v.boolean(),
  isMobileVerify: v.boolean(),
});
export interface UserRecord extends v.InferOutput<typeof userRecord> {}

export const timeFormats = ["12 hour", "24 hour"] as const;
export const dateFormats = ["dd/mm/yyyy", "mm/dd/yyyy", "yyyy/mm/dd"] as const;

/** What a user has set for all devices. A new field is optional, as stored preferences lack it. */
export const userPreference = v.object({
  timeZone: v.pipe(v.string(), v.maxLength(100)),
  timeFormat: v.picklist(timeFormats),
  dateFormat: v.picklist(dateFormats),
});
export interface UserPreference extends v.InferOutput<typeof userPreference> {}
