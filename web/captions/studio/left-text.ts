import { summaryToPlainText } from "../export/summary-text.ts";
import { captionLinesToText } from "../text/transcript-text.ts";
import type { LeftTranscripts } from "../transcripts-topic.ts";
import { longDate, sectionOrder } from "./studio-summaries.ts";

/** All transcripts and then all summaries, as text. */
export const leftText = ({ transcripts, summaries }: Pick<LeftTranscripts, "transcripts" | "summaries">) =>
  [
    ...transcripts.map(
      ({ customName, groupName, entries }) => `${customName?.trim() || groupName}\n\n${captionLinesToText(entries)}`,
    ),
    ...summaries
      .filter(({ status }) => status === "done")
      .map(({ title, createdAt, sectionResults }) =>
        summaryToPlainText(sectionOrder, sectionResults, title, longDate(createdAt)),
      ),
  ].join("\n\n\n");
