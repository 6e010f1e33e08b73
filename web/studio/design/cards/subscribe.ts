/*
 * Describes a reminder to subscribe: a red tile with a ringing bell, a heading with a message, and
 * a white label that looks like a button. The label is text in a div and does nothing when
 * clicked. Only the copy block gives way when space is short.
 */
import { field, lines, type OverlayCard, wrapOverlayHtml } from "./overlay-card.ts";

/**
 * Two paths, the body of the bell and the clapper below it, stroked by the icon helper.
 */
const bell = '<path d="M6 9a6 6 0 0 1 12 0c0 6 2.5 7.5 2.5 7.5h-17S6 15 6 9Z"/><path d="M10 20.5a2.2 2.2 0 0 0 4 0"/>';

/**
 * The card has risen into place by 0.8 s, begins to leave at 6.08 s and stays hidden from 7.04 s
 * until the 8 s are over. The whole red tile swings between 1.44 s and 3.36 s, three times to 18
 * degrees and twice to -18. The box ends at 0.51 of the frame's width, so it leaves room for the
 * like card, which starts at 0.64 on the same height.
 */
export const subscribe: OverlayCard = {
  id: "subscribe",
  name: "Subscribe & bell",
  description: "A ringing reminder",
  icon: "notifications_active",
  box: { x: 0.05, y: 0.78, w: 0.46, h: 0.16 },
  cycle: 8000,
  html: wrapOverlayHtml(
    `
.subscribe-card { display: flex; align-items: center; gap: 26px; height: 100%; padding: 0 30px; border-radius: 26px; background: linear-gradient(100deg, #101a24, #1b2733); color: #fff; animation: subscribe-card 8s ease-in-out infinite; }
.subscribe-bell { flex: none; display: grid; place-items: center; width: 92px; height: 92px; border-radius: 26px; background: #e5303c; animation: subscribe-bell 8s ease-in-out infinite; }
.subscribe-bell svg { width: 52px; height: 52px; }
.subscribe-copy { flex: 1; min-width: 0; }
.subscribe-copy strong { display: block; font-size: 38px; font-weight: 700; line-height: 1.15; letter-spacing: -0.6px; }
.subscribe-copy span { display: block; margin-top: 6px; color: #b9c6d2; font-size: 25px; line-height: 1.25; }
.subscribe-label { flex: none; padding: 18px 28px; border-radius: 18px; background: #fff; color: #b01723; font-size: 25px; font-weight: 800; letter-spacing: 0.6px; }
@keyframes subscribe-card {
  0%, 88%, 100% { opacity: 0; transform: translateY(28px) scale(0.97); }
  10%, 76% { opacity: 1; transform: none; }
}
@keyframes subscribe-bell {
  0%, 18%, 42%, 100% { transform: rotate(0deg); }
  22%, 30%, 38% { transform: rotate(18deg); }
  26%, 34% { transform: rotate(-18deg); }
}`,
    `
<div class="subscribe-card">
  <div class="subscribe-bell">${lines(bell)}</div>
  <div class="subscribe-copy">
    ${field("strong", "Enjoying the stream?", { key: "subscribe-heading", label: "Heading", isLong: true })}
    ${field("span", "Ring the bell for the next one", { key: "subscribe-message", label: "Message", isLong: true })}
  </div>
  ${field("div", "SUBSCRIBE", { key: "subscribe-label", label: "Button label" })}
</div>`,
  ),
};
