import { HttpErrorResponse, type HttpInterceptorFn, HttpResponse } from "@angular/common/http";
import { inject } from "@angular/core";
import { Router } from "@angular/router";
import { catchError, tap } from "rxjs";
import { AppState } from "../app-state.ts";
import { desktopBridge } from "../bridge.ts";
import { clock } from "../dates/clock.ts";

/** Sends the session's token to the platform, and to nobody else. If it is refused, the user has to sign in again. */
export const AuthInterceptor: HttpInterceptorFn = (request, next) => {
  const appState = inject(AppState);
  const router = inject(Router);
  appState.takeNewestSession(); // calls that guests may send, too, would take an ended one for a guest's
  const { RestUrl, JWT } = appState;
  if (!request.url.startsWith(RestUrl + "/") || request.headers.has("Authorization")) return next(request);

  const send = (Authorization: string) => {
    const setHeaders = {
      ...(Authorization && { Authorization }),
      ...(desktopBridge() && { "x-client-type": "electron-desktop" }),
    };
    return next(request.clone({ setHeaders }));
  };
  const isRefused = (error: unknown) => error instanceof HttpErrorResponse && error.status === 401 && JWT !== "";
  return send(JWT).pipe(
    catchError((error: unknown) => {
      const session = isRefused(error) && appState.sessionAfter(JWT);
      if (session) return send(session);
      throw error;
    }),
    tap({
      next: (answer) => {
        if (!(answer instanceof HttpResponse)) return;
        const isKept = answer.headers.get("Cache-Control")?.includes("max-age"); // a kept answer may have come long ago
        if (!isKept) clock.hear(answer.headers.get("Date"));
      },
      error: (error: unknown) => {
        // Guests have no session to lose. Of several calls that are refused at once, the first one ends it.
        if (!isRefused(error) || appState.JWT !== JWT) return;
        appState.signout(JWT);
        appState.pathAfterSignIn = router.url;
        if (router.navigated) void router.navigateByUrl("/login", { state: { wasSignedOut: true } });
      },
    }),
  );
};
