import { HttpClient } from "@angular/common/http";
import { inject } from "@angular/core";
import { firstValueFrom } from "rxjs";
import * as v from "valibot";
import type { ReplyOf, RestCall } from "../../../protocol/rest/call.ts";
import { AppState } from "../app-state.ts";

/** What the REST services of the page share: each call is held to its declaration, each reply checked once, here. */
export abstract class Remote {
  protected readonly http = inject(HttpClient);
  protected readonly appState = inject(AppState);

  /** Resolves with the reply; rejects with its `error`, or with the failed response when the platform gave none. */
  protected async call<C extends RestCall>(call: C, body: v.InferInput<C["body"]>): Promise<ReplyOf<C>> {
    const reply = await firstValueFrom(
      this.http.request<{ success: boolean; error?: string }>(call.method, this.appState.RestUrl + call.path, {
        body: call.method === "POST" ? body : null,
        timeout: 30_000,
      }),
    );
    if (!reply.success) throw new Error(reply.error);
    return v.parse(call.reply, reply);
  }

  /** Sends a form with a file. Rejects as `call` does. */
  protected async upload(path: string, form: FormData) {
    const reply = await firstValueFrom(
      this.http.post<{ success: boolean; error?: string }>(this.appState.RestUrl + path, form),
    );
    if (!reply.success) throw new Error(reply.error);
    return reply;
  }
}

/** The words of a refusal, for the user; `otherwise` when there are none. */
export function reasonOf(error: unknown, otherwise: string): string {
  const body: unknown = typeof error === "object" && error !== null && "error" in error ? error.error : error;
  const reason = v.safeParse(v.object({ error: v.string() }), body);
  if (reason.success) return reason.output.error;
  return error instanceof Error && !("status" in error) && error.message ? error.message : otherwise;
}
