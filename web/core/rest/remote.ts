import { HttpClient, HttpErrorResponse } from "@angular/common/http";
import { inject } from "@angular/core";
import { firstValueFrom } from "rxjs";
import * as v from "valibot";
import type { ReplyOf, RestCall } from "../../../protocol/rest/call.ts";
import { AppState } from "../app-state.ts";
import { AppEnvironment } from "../environment.ts";

/** The base of all classes that call the platform. It checks each call and each reply against its declaration. */
export abstract class Remote {
  protected readonly http = inject(HttpClient);
  protected readonly appState = inject(AppState);

  /** Ids of requests that must be done only once and have no answer yet, so that the same request gets the same id. */
  static readonly #unanswered = new Map<string, string>();

  /** Resolves with the reply. Rejects with its `error`, or with the failed response if there is none. */
  protected async call<C extends RestCall>(
    call: C,
    body: v.InferInput<C["body"]>,
    timeout = 30_000,
  ): Promise<ReplyOf<C>> {
    if (!call.once) return this.#send(call, body, timeout);
    const what = call.path + JSON.stringify(body);
    const requestId = Remote.#unanswered.get(what) ?? crypto.randomUUID();
    Remote.#unanswered.set(what, requestId);
    try {
      const reply = await this.#send(call, { requestId, ...body }, timeout);
      Remote.#unanswered.delete(what);
      return reply;
    } catch (error) {
      if (!isPassing(error)) Remote.#unanswered.delete(what);
      throw error;
    }
  }

  /** Forgets unanswered requests whose result is gone: the same request is a new wish. */
  protected forgetLost({ path }: RestCall) {
    for (const what of Remote.#unanswered.keys()) if (what.startsWith(`${path}{`)) Remote.#unanswered.delete(what);
  }

  async #send<C extends RestCall>(
    call: C,
    body: Readonly<Record<string, unknown>>,
    timeout: number,
  ): Promise<ReplyOf<C>> {
    const { path, rest } = addressOf(call.path, body);
    const reply = await firstValueFrom(
      this.http.request<{ success: boolean }>(call.method, this.appState.RestUrl + path, {
        ...(call.method === "POST" ? { body: rest } : { params: rest as Record<string, string> }),
        timeout,
      }),
    );
    if (!reply.success) throw new Refused(reply);
    return v.parse(call.reply, reply);
  }

  /** Uploads a form with a file. Rejects as `call` does. */
  protected async upload(path: string, form: FormData) {
    const reply = await firstValueFrom(this.http.post<{ success: boolean }>(this.appState.RestUrl + path, form));
    if (!reply.success) throw new Refused(reply);
    return reply;
  }
}

/** A call's address with the fields that it names, and the other fields. */
function addressOf(path: string, fields: Readonly<Record<string, unknown>>) {
  const steps = path.split("/");
  const rest = Object.entries(fields).filter(([name, value]) => value !== undefined && !steps.includes(`:${name}`));
  return {
    path: path.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(String(fields[name]))),
    rest: Object.fromEntries(rest),
  };
}

/** A refusal that came with a status of success. It has the reply in `error`, as a failure of the HTTP client does. */
class Refused extends Error {
  readonly error: unknown;
  constructor(reply: unknown) {
    super();
    this.error = reply;
  }
}

/** The room refused a request, or could not answer it. */
export class RoomError extends Error {
  override readonly name = "RoomError";
  readonly errorCode: string | undefined;
  /** The message once more, for callers that read the room's own reply. */
  readonly error: string;
  /** Further fields that belong to the code. */
  readonly details: object;
  constructor(message: string, errorCode?: string, details: object = {}) {
    super(message);
    this.errorCode = errorCode;
    this.error = message;
    this.details = details;
  }
}

const words = v.pipe(
  v.string(),
  v.transform((message) => ({ message })),
);
const details = v.looseObject({ message: v.optional(v.string()), code: v.optional(v.string()) });
const refusedCall = v.object({ error: v.object({ error: v.union([words, details]) }) });

/** What a refusal by platform or room says: a text for the user, and sometimes a code with fields of its own. */
export function refusalOf(failure: unknown): v.InferOutput<typeof details> {
  if (failure instanceof RoomError) return { ...failure.details, message: failure.message, code: failure.errorCode };
  const refused = v.safeParse(refusedCall, failure);
  return refused.success ? refused.output.error.error : {};
}

/** The code of a refusal, for pages that act on it. */
export const codeOf = (failure: unknown) => refusalOf(failure).code;

const unheard = ["NOT_CONNECTED", "NOT_JOINED", "NO_ANSWER", "LOST"];
const passing = [...unheard, "TOO_MANY_ATTEMPTS", "FAILED"];

/** Whether the room didn't get the request, or its answer was lost. */
export const isLost = (failure: unknown) =>
  failure instanceof RoomError && [...unheard, "LEFT"].includes(failure.errorCode ?? "");

/** Whether the same request may succeed later: nobody answered, too many asked, or the platform failed. */
export function isPassing(failure: unknown) {
  if (failure instanceof RoomError) return passing.includes(failure.errorCode ?? "");
  if (failure instanceof HttpErrorResponse)
    return failure.status < 400 || failure.status >= 500 || failure.status === 429;
  return !(failure instanceof Refused || v.isValiError(failure));
}

/** Whether the fault is the page's or the platform's, and not a lost connection or a long wait. */
export function isFault(failure: unknown) {
  if (failure instanceof RoomError) return failure.errorCode === "FAILED";
  return !(failure instanceof HttpErrorResponse) || failure.status === 500;
}

/** The platform's address in the desktop app, as that may have been started with a wrong one. */
export const askedAt = AppEnvironment.desktopRestUrl && ` at ${AppEnvironment.desktopRestUrl}`;

/** What to say when the platform doesn't answer at all. */
export const unreachable = `Vimo can't be reached${askedAt}. Check your connection and try again`;

/** How browsers and Angular's `@defer` tell of a missing script: the line is lost, or there is a new build. */
const lostScript = /dynamically imported module|Importing a module script failed|NG0750/;

/** What to say of such a script while the line works. */
export const outdated = "This part of Vimo could not be loaded. Reload the page";

export function lostScriptOf(failure: unknown) {
  if (!(failure instanceof Error && lostScript.test(failure.message))) return undefined;
  return navigator.onLine ? outdated : unreachable;
}

/** The text of a refusal, or `otherwise` if there is none, or only an engineer's about a malformed reply. */
export const reasonOf = (failure: unknown, otherwise: string) =>
  refusalOf(failure).message ??
  lostScriptOf(failure) ??
  ((failure instanceof Error && !v.isValiError(failure) && failure.message) || otherwise);
