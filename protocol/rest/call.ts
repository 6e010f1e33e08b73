import * as v from "valibot";
import { anyId } from "../texts.ts";

type Entries = v.ObjectEntries;
type Shape<E extends Entries> = v.ObjectSchema<E, undefined>;

/**
 * One JSON call of the platform. A field that the path names, as in `GET /poll/getPollDetail/:eventId`, travels there.
 * Of the others a POST makes its body, and other methods their query, with texts, numbers and `true` or `false`. The
 * reply carries `success` too, and after a refusal `error`: a text, or an object with `message` and `code`.
 */
export interface RestCall<Body extends Entries = Entries, Reply extends Entries = Entries> {
  readonly method: "GET" | "POST" | "DELETE";
  readonly path: string;
  readonly who: "anyone" | "signedIn";
  readonly body: Shape<Body>;
  readonly reply: Shape<Reply>;
  /** The longest body in bytes. A longer one is refused before it is read. */
  readonly mostBytes: number;
  /** Whether it must not be done twice: pages that missed the answer ask again with the same `requestId`. */
  readonly once: boolean;
  /** Whether everybody gets the same answer. */
  readonly forAll: boolean;
}

/** Enough for a form with a few texts. */
export const usualBytes = 50_000;

type Special = Partial<Pick<RestCall, "mostBytes" | "once" | "forAll">>;

/** Fields that a call gets in addition if it must be done only once. */
const repeated = { requestId: v.optional(anyId) };

const declare =
  <Who extends RestCall["who"]>(who: Who) =>
  <B extends Entries = Record<never, never>, R extends Entries = Record<never, never>>(
    address: `${RestCall["method"]} /${string}`,
    body: B = {} as B,
    reply: R = {} as R,
    { mostBytes = usualBytes, once = false, forAll = false }: Special = {},
  ): RestCall<B, R> & { readonly who: Who } => {
    const [method, path] = address.split(" ") as [RestCall["method"], string];
    const fields: B = once ? { ...repeated, ...body } : body;
    return { method, path, who, body: v.object(fields), reply: v.object(reply), mostBytes, once, forAll };
  };

/** Declares a call that needs no account. If a token comes along the handler still learns who calls. */
export const anyone = declare("anyone");
/** Declares a call that only a signed-in user may make. The handler checks rights to a record. */
export const signedIn = declare("signedIn");

export type BodyOf<C extends RestCall> = v.InferOutput<C["body"]>;
export type ReplyOf<C extends RestCall> = v.InferOutput<C["reply"]>;

/** Where a call comes from. */
export interface Sender {
  readonly token: string;
  readonly network: string;
  /** Null without an account. */
  readonly userId: number | null;
}

/** A handler for each call of a list. */
export type RestHandlers<Calls extends Record<string, RestCall>, User> = {
  [N in keyof Calls]: (
    body: BodyOf<Calls[N]>,
    caller: Calls[N]["who"] extends "signedIn" ? User : User | null,
    sender: Sender,
  ) => v.InferInput<Calls[N]["reply"]> | Promise<v.InferInput<Calls[N]["reply"]>>;
};
