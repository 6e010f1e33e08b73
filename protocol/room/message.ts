import * as v from "valibot";

type Schema = v.GenericSchema;

/** For requests without a payload and answers without data. */
export const nothing = v.nullish(v.null());
type Nothing = typeof nothing;

/** Most that a request may cost, so that nobody holds up the others. */
interface Limits {
  /** Letters of the whole request. A longer one is refused before it is read. */
  readonly letters: number;
  /** Requests of one person in ten seconds. Hosts, who do things to many people, may send `forHosts` times as many. */
  readonly times: number;
}
export const usualLimits: Limits = { letters: 2000, times: 50 };
export const forHosts = 5;

/** One request of the page to its room. The answer carries `data`, and sometimes more fields beside it. */
export interface RoomRequest<
  P extends Schema = Schema,
  D extends Schema = Schema,
  B extends v.ObjectEntries = v.ObjectEntries,
> {
  readonly payload: P;
  readonly data: D;
  readonly beside: v.ObjectSchema<B, undefined>;
  readonly limits: Limits;
}

/** Declares requests that may be longer or come more often than others: `requestUpTo({ letters: 50_000 })(…)`. */
export const requestUpTo =
  (limits: Partial<Limits>) =>
  <P extends Schema = Nothing, D extends Schema = Nothing, B extends v.ObjectEntries = Record<never, never>>(
    payload: P = nothing as unknown as P,
    data: D = nothing as unknown as D,
    beside: B = {} as B,
  ): RoomRequest<P, D, B> => ({ payload, data, beside: v.object(beside), limits: { ...usualLimits, ...limits } });

export const request = requestUpTo({});

type PayloadOf<R extends RoomRequest> = v.InferOutput<R["payload"]>;
export type DataOf<R extends RoomRequest> = v.InferOutput<R["data"]>;
/** The arguments after a request's name: none when it has no payload. */
export type PayloadArguments<R extends RoomRequest> = R["payload"] extends Nothing
  ? []
  : [payload: v.InferInput<R["payload"]>];

/** What the back end answers to a request. */
export type Acknowledgement<R extends RoomRequest = RoomRequest> =
  | ({ success: true; data: v.InferInput<R["data"]>; error?: undefined } & v.InferInput<R["beside"]>)
  | { success: false; error: string; errorCode?: string; details?: object };

/** An answer with fields beside its data. Without any, handlers return only the data. */
export class Reply<D, B> {
  readonly data: D;
  readonly beside: B;
  constructor(data: D, beside: B) {
    this.data = data;
    this.beside = beside;
  }
}

type Answer<R extends RoomRequest> =
  | v.InferInput<R["data"]>
  | Reply<v.InferInput<R["data"]>, v.InferInput<R["beside"]>>
  | (R["data"] extends Nothing ? void : never);

/** A handler for each request of a topic. */
export type Handlers<Requests extends Record<string, RoomRequest>, Member> = {
  [N in keyof Requests]: (
    me: Member,
    payload: PayloadOf<Requests[N]>,
  ) => Answer<Requests[N]> | Promise<Answer<Requests[N]>>;
};
