/*
 * Loads a host's payments once and keeps them whole in `transactions`. Whatever changes the
 * search, the status or the order has to end in `applyFilters`, which derives
 * `filteredTransactions` from the whole list. The getters then cut the current page out of that
 * result, so nothing about pages is stored except `currentPage`. Summary and report use the whole
 * list instead, whatever is filtered.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnInit } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { MatTooltip } from "@angular/material/tooltip";
import type { PricingConfig, WebinarTransaction } from "../../../protocol/rest/billing-calls.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { download } from "../../core/export/download.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { SearchField } from "../../core/look/search-field.ts";
import { auditReport } from "./audit-report.ts";
import { StatusBadge } from "./status-badge.ts";
import { SubscriptionRemote } from "./subscription-remote.ts";
import { TransactionDialog, type TransactionDialogData } from "./transaction-dialog.ts";
import {
  chosenTransactions,
  currencyOf,
  gap,
  pageNumbersOf,
  pageSize,
  type SortField,
  totalSpendOf,
} from "./transaction-list.ts";
import {
  amountText,
  countText,
  eventNameOf,
  formatDate,
  formatIntentId,
  getStatusLabel,
  hoursText,
} from "./transaction-texts.ts";

/**
 * A column without `field` has no order to sort by.
 */
interface Column {
  name: string;
  field?: SortField;
  /** Left out on phones, where the details have it. */
  isExtra?: boolean;
}

/** What a host has paid: figures, a list to search and sort, and the report for the bookkeeper. */
@Component({
  selector: "transaction-history",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FormsModule,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatIcon,
    MatIconButton,
    MatProgressSpinner,
    MatTooltip,
    SearchField,
    StatusBadge,
  ],
  templateUrl: "./transaction-history.html",
  styleUrl: "./transaction-history.css",
})
export class TransactionHistory implements OnInit {
  readonly #dialog = inject(MatDialog);
  readonly #subscriptionRemote = inject(SubscriptionRemote);
  readonly #toasts = inject(ToastService);
  /** Today's prices, for invoices. */
  @Input({ required: true }) pricing: PricingConfig | null = null;

  transactions: WebinarTransaction[] = [];
  /**
   * Replaced as a whole by `applyFilters`. Page count and page range are measured on this list,
   * not on `transactions`.
   */
  filteredTransactions: WebinarTransaction[] = [];
  isLoadingTransactions = false;
  /** Why the history couldn't be loaded, or empty. */
  transactionError = "";
  searchQuery = "";
  /**
   * "all" is no payment status but the value with which `chosenTransactions` skips the status
   * filter.
   */
  filterStatus = "all";
  /**
   * Together with the direction below, this puts the latest payment on top at first.
   */
  sortField: SortField = "created_at";
  sortDirection: "asc" | "desc" = "desc";
  currentPage = 1;

  /** Figures of all payments, whatever is searched for. */
  summary: { icon: string; label: string; value: string | number }[] = [];
  readonly statuses = ["all", "paid", "pending", "failed", "refunded"];
  readonly columns: Column[] = [
    { name: "#", isExtra: true },
    { name: "Payment ID", field: "stripe_payment_intent_id", isExtra: true },
    { name: "Event / Webinar", field: "eventName" },
    { name: "Date", field: "created_at" },
    { name: "Attendees", isExtra: true },
    { name: "Duration", isExtra: true },
    { name: "Amount", field: "total_amount" },
    { name: "Status" },
  ];
  /**
   * A template reaches only members of its class, so the imported functions are repeated as
   * fields.
   */
  readonly gap = gap;
  readonly amountText = amountText;
  readonly countText = countText;
  readonly currencyOf = currencyOf;
  readonly eventNameOf = eventNameOf;
  readonly formatDate = formatDate;
  readonly formatIntentId = formatIntentId;
  readonly hoursText = hoursText;

  ngOnInit() {
    void this.fetchTransactions();
  }

  /** Loads the history, unless it is there or on its way. */
  async fetchTransactions() {
    // A history that came back empty, or failed to load, has no length, so calling this again asks
    // the server again.
    if (this.transactions.length || this.isLoadingTransactions) return;
    this.isLoadingTransactions = true;
    this.transactionError = "";
    try {
      this.transactions = (await this.#subscriptionRemote.getWebinarTransactions()).transactions;
      // Counted once here, as the figures depend on the loaded payments and not on the filters.
      this.summary = this.#summaryOf(this.transactions);
      this.applyFilters();
    } catch (error) {
      this.#subscriptionRemote.handleException(error);
      // This text remains in the page's state, while the toast below only announces the failure.
      this.transactionError = reasonOf(error, "Check your connection");
      this.#toasts.toast("Failed to load transaction history.", ToastKind.Danger);
    } finally {
      this.isLoadingTransactions = false;
    }
  }

  applyFilters() {
    // The component itself serves as the `ListChoice`: its fields for status, query and order must
    // keep the names that are declared there.
    this.filteredTransactions = chosenTransactions(this.transactions, this);
    // The new result may have fewer pages than the one before, so the old page number could point
    // past its end.
    this.currentPage = 1;
  }

  setStatusFilter(status: string) {
    this.filterStatus = status;
    this.applyFilters();
  }

  labelOf = (status: string) => (status === "all" ? "All" : getStatusLabel(status));

  /** Sorts by a column, first with the latest, the highest or the last one on top. */
  sortBy(field: SortField) {
    // Has to be worked out before `sortField` changes, as it compares the old column with the new
    // one. From date descending, a click on the date gives ascending and another one descending
    // again; a click on the amount starts with descending.
    this.sortDirection = field === this.sortField && this.sortDirection === "desc" ? "asc" : "desc";
    this.sortField = field;
    this.applyFilters();
  }

  ariaSortOf({ field }: Column) {
    // Null for columns that can't be sorted too, as their `field` is undefined and `sortField`
    // always has a value.
    if (field !== this.sortField) return null;
    return this.sortDirection === "asc" ? "ascending" : "descending";
  }

  get totalPages() {
    // With 8 to a page, 17 payments make 3 pages. An empty list still counts as one page, so that
    // page 1 stays valid.
    return Math.max(1, Math.ceil(this.filteredTransactions.length / pageSize));
  }

  get pageStart() {
    // Counted from zero: page 3 starts at index 16.
    return (this.currentPage - 1) * pageSize;
  }

  get pagedTransactions() {
    // `slice` stops at the end of the list, so page 3 of 17 payments holds just one.
    return this.filteredTransactions.slice(this.pageStart, this.pageStart + pageSize);
  }

  get pageRangeEnd() {
    // The number of the last payment on the page: 17 rather than 24 on page 3 of 17 payments, and
    // 0 for an empty list.
    return Math.min(this.pageStart + pageSize, this.filteredTransactions.length);
  }

  get pageNumbers() {
    return pageNumbersOf(this.totalPages, this.currentPage);
  }

  goToPage(page: number) {
    // Other numbers are ignored, which also covers `gap`, as it is -1.
    if (page >= 1 && page <= this.totalPages) this.currentPage = page;
  }

  openTransactionDetails(transaction: WebinarTransaction) {
    // Prices are passed along because the dialog needs them for the invoice.
    const data: TransactionDialogData = { transaction, pricing: this.pricing };
    openDialog(this.#dialog, TransactionDialog, { width: "680px", data });
  }

  downloadAuditReport() {
    try {
      const day = formatInstant(Date.now(), "yyyy-MM-dd");
      // The report covers every loaded payment, not just those that the filters leave.
      download(new Blob([auditReport(this.transactions)], { type: "text/csv" }), `vimo-payments-${day}.csv`);
      this.#toasts.toast("Report downloaded", ToastKind.Success);
    } catch (error) {
      this.#subscriptionRemote.handleException(error);
      this.#toasts.toast("Failed to generate audit report.", ToastKind.Danger);
    }
  }

  #summaryOf(transactions: WebinarTransaction[]) {
    // Compares the raw status. Failed and refunded payments have no figure of their own and count
    // only under "Records".
    const countOf = (status: string) => transactions.filter(({ payment_status }) => payment_status === status).length;
    return [
      { icon: "payments", label: "Total spend", value: totalSpendOf(transactions) },
      { icon: "podcasts", label: "Paid webinars", value: countOf("paid") },
      { icon: "schedule", label: "Pending", value: countOf("pending") },
      { icon: "receipt_long", label: "Records", value: transactions.length },
    ];
  }
}
