import type { HttpInterceptorFn } from "@angular/common/http";
import { inject } from "@angular/core";
import { AppState } from "../app-state.ts";

/** Gives the platform, and nobody else, the session's token. */
export const authInterceptor: HttpInterceptorFn = (request, next) => {
  const { RestUrl, JWT } = inject(AppState);
  return next(
    JWT && request.url.startsWith(RestUrl + "/") ? request.clone({ setHeaders: { Authorization: JWT } }) : request,
  );
};
