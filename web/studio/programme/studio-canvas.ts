import { Service } from "@angular/core";
import { compose } from "../../room/client/compose.ts";
import { Background } from "./background.ts";
import { Banners } from "./banners.ts";
import { Brands } from "./brands.ts";
import { Clips } from "./clips.ts";
import { KeyedVideos } from "./keyed-videos.ts";
import { Logos } from "./logos.ts";
import { ScoreLayer } from "./score-layer.ts";
import { StagePeople } from "./stage-people.ts";
import { StageVideos } from "./stage-videos.ts";
import { StudioSound } from "./studio-sound.ts";
import { StudioStage } from "./studio-stage.ts";
import { WebInputs } from "./web-inputs.ts";

/** The studio of a programme: everything that its screens show and do. */
@Service()
export class StudioCanvasService extends compose(
  StagePeople,
  Background,
  StageVideos,
  KeyedVideos,
  WebInputs,
  Logos,
  ScoreLayer,
  Banners,
  Clips,
  StudioSound,
  Brands,
  StudioStage,
) {}
