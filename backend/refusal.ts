/** A call or a room's request that is answered with an error for its user to read. */
export class Refusal extends Error {
  readonly status: 400 | 401 | 403 | 404 | 409 | 410 | 413 | 429 | 502;
  readonly details: RefusalDetails | undefined;
  constructor(message: string, status: Refusal["status"] = 400, details?: RefusalDetails) {
    super(message);
    this.status = status;
    this.details = details;
  }
}

/** Fields for refusals that the page acts on, such as `{ code: "OTP_COOLDOWN", waitSeconds: 40 }`. */
interface RefusalDetails {
  code: string;
  [field: string]: string | number | boolean;
}

export const diskIsFull = "The platform's disk is full. Tell those who run it";
