/** A call that is answered with an error for its user to read. */
export class Refusal extends Error {
  readonly status: 400 | 401 | 403 | 404 | 409 | 410 | 413 | 429;
  constructor(message: string, status: Refusal["status"] = 400) {
    super(message);
    this.status = status;
  }
}
