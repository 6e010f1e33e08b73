import type { ComponentType } from "@angular/cdk/overlay";
import type { MatDialog, MatDialogConfig } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import { openQuestion } from "./open-dialog.ts";

type Asked<Data> = [dialog: MatDialog, question: ComponentType<unknown>, data: Data, config?: MatDialogConfig<Data>];

/** Opens a question. Resolves with what it closes with: nothing when it was only closed. */
export function answerTo<Data>(...[dialog, question, data, config]: Asked<Data>) {
  return firstValueFrom(openQuestion(dialog, question, data, config).afterClosed(), { defaultValue: undefined });
}

/** Whatever it closes with but "yes" is a no. */
export const saysYes = async <Data>(...asked: Asked<Data>) => (await answerTo(...asked)) === "yes";
