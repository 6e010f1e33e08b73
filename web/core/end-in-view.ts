import { type AfterViewChecked, Directive, ElementRef, inject } from "@angular/core";

/** Pixels from the end up to which somebody reads there. */
const nearEnd = 40;

/**
 * A list that grows at its end, such as a chat: the end stays in view, also in a smaller window. Who has scrolled back
 * keeps their place, whatever comes or goes above it.
 */
@Directive({ selector: "[endInView]", host: { "(scroll)": "note()" } })
export class EndInView implements AfterViewChecked {
  readonly #list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** How it was when it was last drawn or scrolled, with the first row in sight. */
  #before = { scrollHeight: 0, clientHeight: 0, scrollTop: 0, row: null as HTMLElement | null, rowTop: 0 };

  ngAfterViewChecked() {
    const { scrollHeight, clientHeight, scrollTop } = this.#list;
    const { row, rowTop, ...before } = this.#before;
    const shift = row?.isConnected ? row.offsetTop - rowTop : 0;
    if (scrollHeight === before.scrollHeight && clientHeight === before.clientHeight && !shift) return;
    if (before.scrollHeight - scrollTop - before.clientHeight < nearEnd) this.toEnd();
    else if (shift) this.#list.scrollTop = before.scrollTop + shift; // some browsers have done this by now
    this.note();
  }

  toEnd() {
    this.#list.scrollTop = this.#list.scrollHeight;
  }

  protected note() {
    const { scrollHeight, clientHeight, scrollTop, children } = this.#list;
    const { top } = this.#list.getBoundingClientRect();
    const isInSight = (row: Element) => row.getBoundingClientRect().bottom > top;
    const row = ([...children] as HTMLElement[]).find(isInSight) ?? null;
    this.#before = { scrollHeight, clientHeight, scrollTop, row, rowTop: row?.offsetTop ?? 0 };
  }
}
