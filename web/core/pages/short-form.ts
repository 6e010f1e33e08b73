import {
  afterNextRender,
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  contentChildren,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
} from "@angular/core";
import { type AbstractControl, FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { RouterLink } from "@angular/router";
import { FocusFirstField } from "../look/field-focus.ts";
import { Logo } from "../look/logo.ts";
import { reasonOf, unreachable } from "../rest/remote.ts";

/** A page with one short form. Its fields are projected, and so is what stands `below` the button. */
@Component({
  selector: "short-form",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FocusFirstField, FormsModule, Logo, MatButton, MatIcon, RouterLink],
  styleUrls: ["./form-page.css", "./short-form.css"],
  host: { role: "main" },
  template: `
    <form class="card" focusFirstField [inert]="busy" (ngSubmit)="send()">
      <app-logo />
      <h1>{{ heading() }}</h1>
      <ng-content />
      @if (refusal && !isMended && !(marksFields() && wrongField)) {
        <p class="refused" role="alert"><mat-icon class="fill">error</mat-icon>{{ refusal }}</p>
      }
      <button matButton="filled" class="vimo-large" [class.vimo-danger]="isDanger()" [attr.aria-busy]="busy">
        {{ button() }}
      </button>
      <div class="below muted"><ng-content select="[below]" /></div>
    </form>
    <p class="about">
      <a routerLink="/skyopen">Public events</a><a routerLink="/faq">Questions and answers</a
      ><a routerLink="/privacypolicy">Privacy policy</a>
    </p>
  `,
})
export class ShortForm {
  readonly heading = input.required<string>();
  readonly button = input.required<string>();
  /** Sends the form. A refusal shows above the button. */
  readonly work = input.required<() => Promise<unknown>>();
  readonly isDanger = input(false, { transform: booleanAttribute });
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  /** Whether each field shows by itself what is wrong with it. */
  readonly marksFields = input(false, { transform: booleanAttribute });
  busy = false;
  refusal = "";
  wrongField: HTMLInputElement | undefined;
  /** The fields that were wrong when the form was refused. */
  #wrong: readonly AbstractControl[] = [];

  protected readonly inputs = contentChildren(MatInput, { descendants: true });

  constructor() {
    // Turns fields red once the form was refused, but not while one is on the way to them.
    const isErrorState: MatInput["errorStateMatcher"]["isErrorState"] = (control) =>
      !!control?.invalid && this.#wrong.includes(control);
    effect(() => {
      for (const field of this.inputs()) field.errorStateMatcher = { isErrorState };
    });
  }

  async send() {
    if (this.busy) return;
    this.busy = true;
    this.refusal = "";
    this.#wrong = [];
    try {
      await this.work()();
    } catch (error) {
      this.refusal = reasonOf(error, unreachable);
      this.#focusWhatToMend();
    } finally {
      this.busy = false;
    }
  }

  /** Whether the field has been mended about which the refusal was. */
  get isMended() {
    return this.#wrong[0]?.valid === true;
  }

  get #fields() {
    return [...this.#element.querySelectorAll("input")];
  }

  /** Focuses the first field that can't be right, or else the password. */
  #focusWhatToMend() {
    this.#wrong = this.inputs().flatMap(({ ngControl }) => (ngControl.control?.invalid ? ngControl.control : []));
    this.wrongField = this.#fields.find((field) => field.matches(".ng-invalid"));
    const field = this.wrongField ?? this.#fields.findLast(({ type }) => type === "password");
    const focus = () => {
      field?.focus();
      field?.select();
    };
    afterNextRender({ read: focus }, { injector: this.#injector }); // until then, the form is inert
  }
}
