/*
 * Providers for specs: change detection by zone with coalesced events and runs, fixtures that
 * detect changes themselves, and Material's defaults.
 */
import { provideZoneChangeDetection } from "@angular/core";
import { ComponentFixtureAutoDetect } from "@angular/core/testing";
import { materialDefaults } from "./core/look/material.ts";

export default [
  provideZoneChangeDetection({ eventCoalescing: true, runCoalescing: true }),
  { provide: ComponentFixtureAutoDetect, useValue: true },
  ...materialDefaults,
];
