import { provideHttpClient, withInterceptors } from "@angular/common/http";
import { ErrorHandler, NgZone, provideBrowserGlobalErrorListeners, provideZoneChangeDetection } from "@angular/core";
import { bootstrapApplication } from "@angular/platform-browser";
import {
  provideRouter,
  TitleStrategy,
  withComponentInputBinding,
  withDisabledInitialNavigation,
  withNavigationErrorHandler,
  withRouterConfig,
} from "@angular/router";
import { AppRoot } from "./app-root.ts";
import { Drawing } from "./core/drawing.ts";
import { Failures, loadToasts } from "./core/failures.ts";
import { leaveKeysToInputMethod } from "./core/input-method.ts";
import { keepFocus } from "./core/look/keep-focus.ts";
import { holdSecondPress } from "./core/look/second-press.ts";
import { materialDefaults } from "./core/look/material.ts";
import { PageTitle } from "./core/navigation/page-title.ts";
import { roomWindowStartup } from "./core/navigation/room-window.ts";
import { loadAnew } from "./core/navigation/was-updated.ts";
import { AuthInterceptor } from "./core/rest/auth-interceptor.ts";
import { refuseStrayDrops } from "./core/stray-drops.ts";
import { routes } from "./routes.ts";

roomWindowStartup();
keepFocus();
holdSecondPress();
refuseStrayDrops();

void bootstrapApplication(AppRoot, {
  providers: [
    provideZoneChangeDetection({ eventCoalescing: true, runCoalescing: true }),
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: Failures },
    provideHttpClient(withInterceptors([AuthInterceptor])),
    provideRouter(
      routes,
      withComponentInputBinding(),
      withDisabledInitialNavigation(),
      withNavigationErrorHandler(loadAnew),
      withRouterConfig({ canceledNavigationResolution: "computed" }), // for ways back that are refused
    ),
    { provide: TitleStrategy, useExisting: PageTitle },
    ...materialDefaults,
  ],
}).then((app) => {
  // Handlers of peer connections, workers and recorders run outside Angular's zone. This redraws after them.
  const [zone, drawing] = [app.injector.get(NgZone), app.injector.get(Drawing)];
  const look = () => {
    const pause = drawing.pause(0.005, 250, 500);
    const rest = pause - drawing.age;
    if (rest <= 0) zone.run(() => {});
    setTimeout(look, rest > 0 ? rest : pause);
  };
  look();
  setTimeout(() => void loadToasts().catch(() => {}), 2000); // if this fails, the first failure loads them

  // Draws changes at once when the user is quick, so that Enter finds the button that the last letter has enabled, and
  // a field that was just emptied keeps what is typed.
  const drawWhatIsDue = () => {
    if (!zone.isStable) zone.run(() => app.tick());
  };
  for (const action of ["keydown", "pointerdown"]) addEventListener(action, drawWhatIsDue, { capture: true });
  leaveKeysToInputMethod(); // after that listener, which needs these keys, too
});
