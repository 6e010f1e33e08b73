/*
 * Joins the parts of the stream into one injectable class, so that screens need a single object,
 * and logs a line of diagnostics while the composition runs.
 */
import { inject, Service } from "@angular/core";
import { compose } from "../../room/client/compose.ts";
import { Composition } from "./composition.ts";
import { diagnosticsOf } from "./diagnostics.ts";
import { ImageOverlays } from "./image-overlays.ts";
import { LiveState } from "./live-state.ts";
import { LiveStream } from "./live-stream.ts";
import { SavedEndpoints } from "./saved-endpoints.ts";
import { TestClip } from "./test-clip.ts";

/** The webinar's stage as a live stream: everything that its screens show and do. */
@Service()
export class WebinarCompositor extends compose(
  LiveState,
  Composition,
  ImageOverlays,
  SavedEndpoints,
  TestClip,
  LiveStream,
) {
  constructor() {
    super();
    const parts = [inject(Composition), inject(LiveStream), inject(ImageOverlays)] as const;
    let seconds = 0;
    // `secondPassed` comes about once a second; the odd counts 1, 3, 5 are logged, so every other
    // one is skipped.
    this.secondPassed.subscribe(() => {
      if (++seconds % 2) console.debug("WebinarCompositor:", diagnosticsOf(...parts));
    });
  }
}
