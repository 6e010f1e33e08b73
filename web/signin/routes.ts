import type { Routes } from "@angular/router";

export const signinRoutes: Routes = [
  { path: "login", title: "Sign in", loadComponent: () => import("./login-page.ts").then((file) => file.LoginPage) },
  {
    path: "signup",
    title: "Create account",
    loadComponent: () => import("./signup-page.ts").then((file) => file.SignupPage),
  },
];
