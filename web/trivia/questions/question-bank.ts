/*
 * Hands the question editor, the sheet import, the sheet template and the panel state to one page,
 * and keeps no state of its own. The host element is inert while a question is being saved or a
 * sheet is busy, so nothing in it can be clicked or typed into until that work ends.
 */
import { ChangeDetectionStrategy, Component, inject, type OnInit } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTab, MatTabGroup, MatTabLabel } from "@angular/material/tabs";
import { Named } from "../../core/look/named.ts";
import { TriviaPanelState } from "../panel/panel-state.ts";
import { ImportExcel } from "./import-excel.ts";
import { QuestionEditor } from "./question-editor.ts";
import { QuestionFormComponent } from "./question-form.ts";
import { QuestionList } from "./question-list.ts";
import { SheetImport } from "./sheet-import.ts";
import { SheetTemplate } from "./sheet-template.ts";

/** Where a host writes questions, and finds those of the event. */
@Component({
  selector: "question-bank",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "editor.isSaving || !!sheet.busy" },
  imports: [
    ImportExcel,
    MatButton,
    MatIcon,
    MatIconButton,
    Named,
    MatTab,
    MatTabGroup,
    MatTabLabel,
    QuestionFormComponent,
    QuestionList,
  ],
  templateUrl: "./question-bank.html",
  styleUrl: "./question-bank.css",
})
export class QuestionBank implements OnInit {
  readonly panel = inject(TriviaPanelState);
  readonly editor = inject(QuestionEditor);
  readonly sheet = inject(SheetImport);
  readonly template = inject(SheetTemplate);

  ngOnInit() {
    // Loads only if there is no list yet or it belongs to another event, so coming back keeps an
    // order that was dragged. A failed request ends up in the editor's bankError.
    void this.editor.expectBank();
  }
}
