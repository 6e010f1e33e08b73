/*
 * Describes a news bulletin as one piece of HTML: a red band with a label, a headline beside it
 * and a ticker line below. The texts are built as editable fields, whose keys double as the CSS
 * classes that style them, so a key and its rule have to be renamed together. Everything is put
 * together once, when the module loads.
 */
import { field, lines, type OverlayCard, wrapOverlayHtml } from "./overlay-card.ts";

/**
 * The cycle of 12000 repeats the 12s of the four animations, so they change together. The parts
 * arrive in turn: the card is fully there at 12% (1.44 s), the headline at 18% (2.16 s), the
 * ticker text at 25% (3 s). All three are transparent at 0% and 100%, which hides the jump when
 * the loop restarts. On a 1920 pixel frame the box is 1728 wide, or 1712 inside the root's
 * padding, so the narrower layouts for 1100 and 700 apply only once the element is made smaller.
 * The ticker stays on one line and ends in an ellipsis.
 */
export const breaking: OverlayCard = {
  id: "breaking",
  name: "Breaking news",
  description: "Live news bulletin",
  icon: "news",
  box: { x: 0.05, y: 0.75, w: 0.9, h: 0.2 },
  cycle: 12000,
  html: wrapOverlayHtml(
    `
.breaking-card { display: flex; flex-direction: column; height: 100%; overflow: hidden; border: 1px solid #0e1b2a; border-radius: 16px; background: #f4f6f8; color: #0e1b2a; animation: breaking-card 12s ease-in-out infinite; }
.breaking-main { flex: 1; display: flex; min-height: 0; border-top: 4px solid #d8202d; }
.breaking-band { flex: none; display: flex; align-items: center; justify-content: center; gap: 16px; width: 300px; padding: 20px 26px; background: linear-gradient(135deg, #d8202d, #9c0f1c); color: #fff; }
.breaking-band svg { flex: none; width: 34px; height: 34px; }
.breaking-label { font-size: 31px; font-weight: 800; line-height: 1.08; letter-spacing: 1.2px; }
.breaking-copy { flex: 1; display: flex; align-items: center; min-width: 0; padding: 0 36px; }
.breaking-headline { display: -webkit-box; overflow: hidden; font-size: 42px; font-weight: 800; line-height: 1.15; letter-spacing: -0.8px; -webkit-box-orient: vertical; -webkit-line-clamp: 2; animation: breaking-headline 12s ease-in-out infinite; }
.breaking-ticker { display: flex; align-items: center; gap: 16px; height: 56px; padding: 0 28px; background: #0e1b2a; color: #dbe5ee; font-size: 24px; }
.breaking-ticker i { flex: none; width: 10px; height: 10px; border-radius: 50%; background: #ff4d5a; animation: breaking-dot 12s ease-in-out infinite; }
.breaking-news { display: block; flex: 1; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; animation: breaking-news 12s ease-in-out infinite; }
@keyframes breaking-card {
  0%, 4%, 95%, 100% { opacity: 0; transform: translateY(12px); }
  12%, 84% { opacity: 1; transform: none; }
}
@keyframes breaking-headline {
  0%, 8%, 94%, 100% { opacity: 0; transform: translateX(24px); }
  18%, 84% { opacity: 1; transform: none; }
}
@keyframes breaking-news {
  0%, 14%, 94%, 100% { opacity: 0; transform: translateX(20px); }
  25%, 82% { opacity: 1; transform: none; }
}
@keyframes breaking-dot { 0%, 30%, 58%, 86%, 100% { opacity: 0.35; } 44%, 72% { opacity: 1; } }
@container (max-width: 1100px) {
  .breaking-band { gap: 12px; width: 250px; padding: 16px 22px; }
  .breaking-label { font-size: 26px; }
  .breaking-copy { padding: 0 26px; }
  .breaking-headline { font-size: 34px; }
  .breaking-ticker { font-size: 21px; }
}
@container (max-width: 700px) {
  .breaking-band { width: 174px; padding: 14px 16px; }
  .breaking-band svg { display: none; }
  .breaking-label { font-size: 22px; }
  .breaking-copy { padding: 0 20px; }
  .breaking-headline { font-size: 28px; }
}`,
    `
<div class="breaking-card">
  <div class="breaking-main">
    <div class="breaking-band">
      ${lines('<path d="M12 12h.01M8.5 15.5a5 5 0 0 1 0-7M15.5 8.5a5 5 0 0 1 0 7M5.6 18.4a9 9 0 0 1 0-12.8M18.4 5.6a9 9 0 0 1 0 12.8"/>')}
      ${field("span", "BREAKING<br>NEWS", { key: "breaking-label", label: "Label", isLong: true })}
    </div>
    <div class="breaking-copy">
      ${field("div", "Your headline goes here", { key: "breaking-headline", label: "Headline", isLong: true })}
    </div>
  </div>
  <div class="breaking-ticker">
    <i></i>
    ${field("span", "More on this story as it develops", { key: "breaking-news", label: "Ticker text" })}
  </div>
</div>`,
  ),
};
