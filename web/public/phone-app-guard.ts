import { inject } from "@angular/core";
import { type CanActivateFn, Router } from "@angular/router";
import { isDesktopView } from "../core/device.ts";
import { getDefaultLandingPath } from "../core/navigation/landing.ts";
import { phoneApp } from "../core/phone-app.ts";

/** Only phones and tablets are told to get the phone app, and only where there is one. */
export const PhoneAppGuard: CanActivateFn = () =>
  (!isDesktopView && phoneApp.isOffered) || inject(Router).parseUrl(getDefaultLandingPath());
