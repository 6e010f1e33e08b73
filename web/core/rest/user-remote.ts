import { Service } from "@angular/core";
import { userCalls } from "../../../protocol/rest/user-calls.ts";
import { Remote } from "./remote.ts";

@Service()
export class UserRemote extends Remote {
  getUserDetails = () => this.call(userCalls.getUserDetails, {});
  logout = () => this.call(userCalls.logout, {});
}
