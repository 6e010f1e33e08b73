import angular from "angular-eslint";
import { defineConfig, globalIgnores } from "eslint/config";
import tseslint from "typescript-eslint";

const eagerComponent = {
  selector: "Decorator[expression.callee.name='Component']:not(:has(Property[key.name='changeDetection']))",
  message:
    "Say changeDetection: ChangeDetectionStrategy.Eager: state is plain fields on services, which OnPush misses.",
};
const leader = {
  selector: "LogicalExpression:has(Identifier[name='isHost']):has(Identifier[name='isCoHost'])",
  message: "Ask leads() of protocol/room/rules.ts.",
};
const leaderInTemplate = {
  selector: "Binary:has(PropertyRead[name='isHost']):has(PropertyRead[name='isCoHost'])",
  message: leader.message,
};
const privateKeyword = {
  selector: ":matches(PropertyDefinition, MethodDefinition)[accessibility='private']",
  message: "Write #name: private members of composed classes would still collide.",
};
const bareDialog = {
  selector:
    "CallExpression[callee.property.name='open']:matches([callee.object.name='dialog'], [callee.object.property.name='dialog'])",
  message: "Open it through openDialog, openOnce or openQuestion: they keep the focus where its user expects it.",
};
const restlessForm = {
  selector:
    "ClassDeclaration:has(PropertyDefinition[key.name='isSaving']) > Decorator[expression.callee.name='Component']:not(:has(Property[key.value='[inert]']))",
  message: 'Say host: { "[inert]": "isSaving" }: what is being saved stands still.',
};
const roomTimer = (name) => ({ name, message: "room.after(…) ends with the room and costs no other meeting." });
const ownClock = {
  selector:
    ":matches(CallExpression[callee.object.name='Date'][callee.property.name='now'], NewExpression[callee.name='Date'][arguments.length=0])",
  message: "Ask clock.now(): the computer's own clock may be wrong.",
};
const silentIcon = {
  selector: "Element[name='mat-icon']:has([name='aria-label']):not(:has([name='aria-hidden']))",
  message: 'Say aria-hidden="false": Material hides icons from screen readers, with their words.',
};
const rawMarkup = {
  selector: "NewExpression[callee.name='XMLSerializer']",
  message: "Use markupOf(…): people's texts have letters that XML refuses.",
};
const inPages = [privateKeyword, leader, eagerComponent, bareDialog, restlessForm, rawMarkup];

export default defineConfig(
  globalIgnores(["dist/", ".angular/", "assets/", "node_modules/"]),
  {
    files: ["**/*.ts"],
    extends: [tseslint.configs.strict, tseslint.configs.stylistic],
    languageOptions: { parserOptions: { projectService: true } },
    rules: {
      "@typescript-eslint/await-thenable": "error",
      "@typescript-eslint/no-empty-object-type": ["error", { allowInterfaces: "with-single-extends" }],
      "@typescript-eslint/no-floating-promises": "error",
      "@typescript-eslint/no-misused-promises": ["error", { checksVoidReturn: false }],
      "@typescript-eslint/no-unused-vars": ["error", { argsIgnorePattern: "^_", caughtErrors: "none" }],
      "@typescript-eslint/no-extraneous-class": "off",
      "@typescript-eslint/no-invalid-void-type": "off",
      "@typescript-eslint/no-empty-function": "off",
      "@typescript-eslint/switch-exhaustiveness-check": [
        "error",
        { considerDefaultExhaustiveForUnions: true, requireDefaultForNonUnion: false },
      ],
      "no-restricted-syntax": ["error", privateKeyword, leader],
    },
  },
  {
    files: ["backend/room/*.ts"],
    ignores: ["backend/room/{room,telling}.ts", "**/*.spec.ts"],
    rules: {
      "no-restricted-globals": ["error", ...["setTimeout", "setInterval", "setImmediate"].map(roomTimer)],
    },
  },
  {
    files: ["web/**/*.ts"],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      "@angular-eslint/prefer-on-push-component-change-detection": "off",
      "@angular-eslint/component-class-suffix": "off",
      "@angular-eslint/directive-class-suffix": "off",
      "no-restricted-syntax": ["error", ...inPages],
    },
  },
  {
    files: ["web/{events,webinar-pages}/**/*.ts"],
    ignores: ["**/*.spec.ts"],
    rules: { "no-restricted-syntax": ["error", ...inPages, ownClock] },
  },
  {
    files: ["web/**/*.html"],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: { "no-restricted-syntax": ["error", silentIcon, leaderInTemplate] },
  },
);
