import { HttpErrorResponse } from "@angular/common/http";
import { ErrorHandler } from "@angular/core";
import { refusalOf } from "./rest/remote.ts";

/** Refused, or not answered: no fault of the page. */
const isRefusal = (failure: unknown) =>
  failure instanceof HttpErrorResponse ||
  refusalOf(failure).message !== undefined ||
  (failure instanceof Error && failure.name === "RoomError");

/** Hears what nobody caught. "ERROR" in a console means a fault of the page: what was refused is a warning. */
export class Failures extends ErrorHandler {
  override handleError(error: unknown) {
    if (isRefusal(error)) console.warn(error);
    else super.handleError(error);
  }
}
