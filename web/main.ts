import { provideHttpClient, withInterceptors } from "@angular/common/http";
import { NgZone, provideAppInitializer, provideZoneChangeDetection } from "@angular/core";
import { bootstrapApplication } from "@angular/platform-browser";
import { provideRouter, withComponentInputBinding } from "@angular/router";
import { AppRoot } from "./app-root.ts";
import { startSession } from "./core/start-session.ts";
import { materialDefaults } from "./core/look/material.ts";
import { authInterceptor } from "./core/rest/auth-interceptor.ts";
import { routes } from "./routes.ts";

void bootstrapApplication(AppRoot, {
  providers: [
    provideZoneChangeDetection({ eventCoalescing: true, runCoalescing: true }),
    provideHttpClient(withInterceptors([authInterceptor])),
    provideRouter(routes, withComponentInputBinding()),
    provideAppInitializer(startSession),
    ...materialDefaults,
  ],
}).then((app) => {
  // Handlers of peer connections, workers and recorders run outside the zone: this shows what they changed.
  const zone = app.injector.get(NgZone);
  setInterval(() => zone.run(() => {}), 250);
});
