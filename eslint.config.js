/*
 * Sets what ESLint refuses here: general TypeScript rules, then narrower ones for the room code,
 * the web pages and the templates. The selector objects feed `no-restricted-syntax`, while
 * `wordsOfTexts` is a rule of its own that looks for the words of `otherWords` in texts. Entries
 * apply in order, and a later one that sets the same rule replaces its options instead of adding
 * to them, so each list must be complete.
 */
import angular from "angular-eslint";
import { defineConfig, globalIgnores } from "eslint/config";
import tseslint from "typescript-eslint";

const eagerComponent = {
  selector: "Decorator[expression.callee.name='Component']:not(:has(Property[key.name='changeDetection']))",
  message:
    "Say changeDetection: ChangeDetectionStrategy.Eager: state is plain fields on services, which OnPush misses.",
};
/**
 * Hits `me.isHost || me.isCoHost`, with any logical operator and at any depth, but neither name
 * alone.
 */
const leader = {
  selector: "LogicalExpression:has(Identifier[name='isHost']):has(Identifier[name='isCoHost'])",
  message: "Ask leads() of protocol/room/rules.ts.",
};
/**
 * Templates have a syntax tree of their own, with `Binary` and `PropertyRead` where TypeScript has
 * `LogicalExpression` and `Identifier`, so `leader` can't match there.
 */
const leaderInTemplate = {
  selector: "Binary:has(PropertyRead[name='isHost']):has(PropertyRead[name='isCoHost'])",
  message: leader.message,
};
/**
 * TypeScript's `private` leaves an ordinary property at run time, whereas two classes can each
 * have their own `#name` on one object.
 */
const privateKeyword = {
  selector: ":matches(PropertyDefinition, MethodDefinition)[accessibility='private']",
  message: "Write #name: private members of composed classes would still collide.",
};
/**
 * Two forms are needed: in `dialog.open(…)` a plain name stands before `open`, in
 * `this.dialog.open(…)` a member of something.
 */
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
/**
 * `new Date(at)` passes, since only the form without arguments reads the clock.
 */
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
/** What texts don't say, and what they say instead: see docs/words.md. */
const otherWords = {
  "co-?hosts?": "host",
  "panel?lists?": "presenter",
  "programmes?": "stream",
  "breakouts?": "group",
  "(?:a|by|in|my|the|this|your) mail(?! server)|mails (?:are|leave|wait)": "email",
  "log(?:ged)? (?:in|out)": "sign in",
  anew: "again",
  "go(?:es)? with (?:it|them)": "is deleted, or is lost",
  "(?<!there )is no(?! longer| more)": "isn't a",
};
const wordsOfTexts = {
  meta: { schema: false },
  create(context) {
    // Compiled once for each file. The `\b` on both sides means that `co-?hosts?` finds "Co-host"
    // and "cohosts" but not "cohosted".
    const words = Object.entries(context.options[0]).map(([word, better]) => [
      RegExp(`\\b(?:${word})\\b`, "i"),
      better,
    ]);
    const look = (node, text) => {
      // Goes on only if the text begins with a capital or has a space after some other character:
      // "Cohost" and "a cohost" are read, "cohost-list" isn't. Numbers, booleans and null also end
      // here, as `test` turns them into text such as "42".
      if (!/^\s*[A-Z]|\S\s/.test(text)) return; // a name, such as a selector
      for (const [word, better] of words) {
        const [found] = word.exec(text) ?? [];
        if (found) context.report({ node, message: `Say "${better}" in place of "${found}": docs/words.md.` });
      }
    };
    const lookAtValue = (node) => look(node, node.value);
    return {
      Literal: lookAtValue,
      // Skips a component's inline `template`: `processInlineTemplates` hands that on as HTML,
      // where the visitors below read it, so its texts would otherwise be reported twice.
      TemplateElement: (node) => node.parent.parent.key?.name !== "template" && look(node, node.value.cooked),
      Text: lookAtValue,
      TextAttribute: lookAtValue,
      LiteralPrimitive: lookAtValue,
      // Only the fixed pieces around the `{{…}}` are read, each by itself: `{{name}} is a cohost`
      // gives "" and " is a cohost", and the second is reported.
      Interpolation: (node) => node.strings.forEach((text) => look(node, text)),
    };
  },
};
/**
 * Repeats `privateKeyword` and `leader` from the entry for all TypeScript files, because the web
 * entries set the same rule anew and would lose them.
 */
const inPages = [privateKeyword, leader, eagerComponent, bareDialog, restlessForm, rawMarkup];

/**
 * `ignores` inside an entry narrows that entry alone: specs in `backend/room` may use timers, yet
 * the general TypeScript rules still hold for them.
 */
export default defineConfig(
  globalIgnores(["dist/", ".angular/", "assets/", "node_modules/"]),
  {
    files: ["{web,backend,protocol,app}/**/*.{ts,html}"],
    ignores: ["**/*.spec.ts"],
    plugins: { texts: { rules: { words: wordsOfTexts } } },
    rules: { "texts/words": ["error", otherWords] },
  },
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
