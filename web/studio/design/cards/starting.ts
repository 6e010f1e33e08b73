/*
 * Describes a waiting-room card with a status line, a headline, a message and a sliding bar on the
 * left, and a turning ring around a play sign on the right. Unlike cards that fade in and out,
 * this one has no animation on the card itself, so it stays visible through the whole cycle and
 * only its decorations move.
 */
import { field, type OverlayCard, wrapOverlayHtml } from "./overlay-card.ts";

/**
 * The bright path is a quarter of the outer circle, from the top (122, 8) to the right edge (236,
 * 122). The small dot sits on the inner circle: 122 - 94 = 28. All circles share the centre of the
 * view box, so the ring turns in place without wobbling.
 */
const ring = `<svg class="starting-ring" viewBox="0 0 244 244" fill="none" aria-hidden="true">
      <circle cx="122" cy="122" r="114" stroke="#ffffff" stroke-opacity="0.12" stroke-width="4"/>
      <path d="M122 8a114 114 0 0 1 114 114" stroke="#7ef0d0" stroke-width="6" stroke-linecap="round"/>
      <circle cx="122" cy="122" r="94" stroke="#7ef0d0" stroke-opacity="0.4" stroke-width="2" stroke-dasharray="2 12"/>
      <circle cx="122" cy="28" r="5" fill="#7ef0d0"/>
    </svg>`;

/**
 * Each animation ends where it began, so the loop has no visible seam: the ring makes one full
 * turn in 10 s, and the bar slides 168 pixels, the track's 252 less its own 84, and back. The play
 * tile lies outside the ring's SVG and therefore doesn't turn; its inset of 72 leaves a square of
 * 100 in the orbit of 244. Copy and orbit are positioned so that they are painted above the grid.
 * At a container width of 800 or less the card shrinks, and at 580 or less orbit and grid
 * disappear to leave the room to the text.
 */
export const starting: OverlayCard = {
  id: "starting",
  name: "Starting soon",
  description: "On-air waiting room",
  icon: "hourglass_top",
  box: { x: 0.23, y: 0.31, w: 0.54, h: 0.38 },
  cycle: 10000,
  html: wrapOverlayHtml(
    `
.starting-card { position: relative; display: flex; align-items: center; gap: 34px; height: 100%; padding: 44px 48px; overflow: hidden; border: 1px solid #1d4a4d; border-radius: 26px; background: radial-gradient(circle at 82% 40%, #15454a, #0b2127 62%); color: #f2fbfa; }
.starting-card::before { content: ""; position: absolute; inset: 0 48px auto; height: 2px; background: linear-gradient(90deg, #7ef0d0, transparent); }
.starting-grid { position: absolute; inset: 0 0 0 65%; opacity: 0.4; background: repeating-linear-gradient(90deg, #ffffff1a 0 1px, transparent 1px 36px), repeating-linear-gradient(#ffffff1a 0 1px, transparent 1px 36px); }
.starting-copy { position: relative; flex: 1; min-width: 0; }
.starting-status { display: flex; align-items: center; gap: 12px; color: #7ef0d0; font-size: 20px; font-weight: 700; letter-spacing: 2.6px; }
.starting-status i { width: 18px; height: 18px; border: 2px solid; border-radius: 50%; background: radial-gradient(currentColor 32%, transparent 36%); }
.starting-headline { display: block; margin-top: 20px; font-size: 68px; font-weight: 800; line-height: 1.04; letter-spacing: -2.4px; }
.starting-message { max-width: 520px; margin: 18px 0 0; color: #a9c4c8; font-size: 27px; line-height: 1.4; }
.starting-track { width: 252px; max-width: 100%; height: 5px; margin-top: 32px; overflow: hidden; border-radius: 3px; background: #ffffff1f; }
.starting-track i { display: block; width: 84px; height: 100%; border-radius: 3px; background: #7ef0d0; animation: starting-track 10s ease-in-out infinite; }
.starting-orbit { position: relative; flex: none; width: 244px; height: 244px; }
.starting-ring { display: block; width: 100%; height: 100%; animation: starting-ring 10s linear infinite; }
.starting-dot { position: absolute; inset: 72px; display: grid; place-items: center; border-radius: 28px; background: #7ef0d0; box-shadow: 0 0 44px #7ef0d066; color: #0b2f28; animation: starting-dot 10s ease-in-out infinite; }
.starting-dot svg { width: 42px; height: 42px; }
@keyframes starting-track { 0%, 100% { opacity: 0.55; transform: none; } 50% { opacity: 1; transform: translateX(168px); } }
@keyframes starting-ring { to { transform: rotate(360deg); } }
@keyframes starting-dot { 0%, 100% { opacity: 0.75; transform: scale(0.94); } 50% { opacity: 1; transform: none; } }
@container (max-width: 800px) {
  .starting-card { gap: 20px; padding: 32px; }
  .starting-headline { font-size: 52px; letter-spacing: -2px; }
  .starting-message { font-size: 23px; }
  .starting-orbit { width: 180px; height: 180px; }
  .starting-dot { inset: 52px; border-radius: 23px; }
}
@container (max-width: 580px) {
  .starting-card { padding: 28px; }
  .starting-orbit, .starting-grid { display: none; }
  .starting-headline { font-size: 46px; }
}`,
    `
<div class="starting-card">
  <i class="starting-grid"></i>
  <div class="starting-copy">
    <div class="starting-status"><i></i>${field("span", "THE SHOW IS ABOUT TO BEGIN", { key: "starting-label", label: "Label" })}</div>
    ${field("strong", "Starting soon", { key: "starting-headline", label: "Headline", isLong: true })}
    ${field("p", "Settle in. We'll be with you shortly.", { key: "starting-message", label: "Message", isLong: true })}
    <div class="starting-track"><i></i></div>
  </div>
  <div class="starting-orbit">
    ${ring}
    <div class="starting-dot"><svg viewBox="0 0 24 24" fill="currentColor" aria-hidden="true"><path d="M7 4.5v15l13-7.5z"/></svg></div>
  </div>
</div>`,
  ),
};
