/*
 * Three lists that show the action items, decisions and risks of a summary. They hold no logic
 * beyond their templates, except that risks are first put into groups by severity. Optional parts
 * such as an owner, an impact or a chip are left out when they are empty.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import type { AiActionItem, AiDecisionItem, AiRiskItem } from "../ai/summary-records.ts";
import { risksBySeverity } from "../export/summary-text.ts";

/** Action items: who has to do what by when. */
@Component({
  selector: "ai-todo-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  styleUrl: "./ai-lists.css",
  template: `
    @for (item of items; track $index) {
      <article>
        <p class="head">
          <b>{{ item.description }}</b>
          @if (item.priority) {
            <span class="chip">{{ item.priority }}</span>
          }
        </p>
        @if (item.owner || item.deadline) {
          <p class="muted">{{ item.owner }}{{ item.owner && item.deadline ? " · " : "" }}{{ item.deadline }}</p>
        }
      </article>
    }
  `,
})
export class AiTodoList {
  /**
   * Owner and deadline share a line, with a dot between them when both are there: "Ann · Friday",
   * but "Ann" without a deadline. Rows are tracked by position, because the items are not given a
   * key here.
   */
  @Input({ required: true }) items: AiActionItem[] = [];
}

/**
 * Decisions, each with its reason, impact and topic where known. The confidence chip adds the word
 * itself, so a value of "high" reads "high confidence".
 */
@Component({
  selector: "ai-decision-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  styleUrl: "./ai-lists.css",
  template: `
    @for (item of decisions; track $index) {
      <article>
        <p class="head">
          <b>{{ item.decision }}</b>
          @if (item.confidence) {
            <span class="chip">{{ item.confidence }} confidence</span>
          }
        </p>
        @if (item.reason) {
          <p>{{ item.reason }}</p>
        }
        @if (item.impact) {
          <p class="muted">Impact: {{ item.impact }}</p>
        }
        @if (item.relatedTopic) {
          <p class="muted">{{ item.relatedTopic }}</p>
        }
      </article>
    }
  `,
})
export class AiDecisionList {
  @Input({ required: true }) decisions: AiDecisionItem[] = [];
}

/** Risks and blockers, by severity. */
@Component({
  selector: "ai-risk-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  styleUrl: "./ai-lists.css",
  template: `
    @for (group of groups; track group.severity) {
      <section [class]="group.severity">
        <h4>{{ group.label }}</h4>
        @for (risk of group.items; track $index) {
          <article>
            <p class="head">
              <b>{{ risk.description }}</b>
              @if (risk.kind) {
                <span class="chip">{{ risk.kind === "blocker" ? "Blocker" : "Risk" }}</span>
              }
            </p>
            @if (risk.impact) {
              <p class="muted">Impact: {{ risk.impact }}</p>
            }
            @if (risk.mitigation) {
              <p class="muted">Mitigation: {{ risk.mitigation }}</p>
            }
            @if (risk.owner) {
              <p class="muted">Owner: {{ risk.owner }}</p>
            }
          </article>
        }
      </section>
    }
  `,
})
export class AiRiskList {
  /**
   * What the template draws: one section for each group, tracked by its severity, which therefore
   * has to be unique among the groups.
   */
  groups: ReturnType<typeof risksBySeverity> = [];

  /**
   * Groups the risks when the input is set, not at each check. Angular sets an input when its
   * reference changes, so a new array has to be passed for the groups to change; adding to the old
   * one does not bring them up to date.
   */
  @Input({ required: true }) set risks(risks: AiRiskItem[]) {
    this.groups = risksBySeverity(risks);
  }
}
