import { Service } from "@angular/core";
import { compose } from "../../room/client/compose.ts";
import { Broadcast } from "./broadcast.ts";
import { Composition } from "./composition.ts";
import { ImageOverlays } from "./image-overlays.ts";
import { LiveState } from "./live-state.ts";
import { SavedEndpoints } from "./saved-endpoints.ts";
import { TestClip } from "./test-clip.ts";

/** The webinar's stage as a live stream: all that its screens show and do. */
@Service()
export class WebinarCompositor extends compose(
  LiveState,
  Composition,
  ImageOverlays,
  SavedEndpoints,
  TestClip,
  Broadcast,
) {}
