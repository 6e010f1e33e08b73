import { inject, Pipe, type PipeTransform } from "@angular/core";
import { webinarMediaPath } from "../../../protocol/rest/event-design-calls.ts";
import { AppState } from "../../core/app-state.ts";

/** The address of a picture or film named in a document, which holds the platform's files without its address. */
export function mediaAddress(named: string | null | undefined, platform: string) {
  if (!named || /^(https?:|data:|blob:|assets\/)/i.test(named)) return named ?? "";
  return platform + (named.startsWith("/") ? named : webinarMediaPath + named);
}

/** For templates: `[src]="block.data.src | media"`. */
@Pipe({ name: "media" })
export class MediaAddress implements PipeTransform {
  readonly #appState = inject(AppState);

  transform = (named: string | null | undefined) => mediaAddress(named, this.#appState.RestUrl);
}
