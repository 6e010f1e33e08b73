/*
 * Describes a card that shows where to find the host: an @ tile, a label with the handle below it,
 * and a button-like mark with an arrow. Label, handle and button text are editable fields; the @
 * is plain markup, so a source in which it was changed no longer matches this card.
 */
import { field, lines, type OverlayCard, wrapOverlayHtml } from "./overlay-card.ts";

/**
 * The id has to agree with the class social-card, since a source is first looked up by that class.
 * A long handle is cut with an ellipsis, as the copy block may shrink while tile and button keep
 * their size. The CSS stroke width of 3 for the arrow wins over the 2 that the icon helper writes
 * as an attribute. The tile wiggles from 2.8 s to 5.2 s.
 */
export const social: OverlayCard = {
  id: "social",
  name: "Social handle",
  description: "Where to find you",
  icon: "alternate_email",
  box: { x: 0.05, y: 0.1, w: 0.35, h: 0.12 },
  cycle: 10000,
  html: wrapOverlayHtml(
    `
.social-card { display: flex; align-items: center; gap: 22px; height: 100%; padding: 0 22px; border-radius: 26px; background: linear-gradient(100deg, #101a24, #1b2733); color: #fff; animation: social-card 10s ease-in-out infinite; }
.social-art { flex: none; display: grid; place-items: center; width: 74px; height: 74px; border-radius: 22px; background: linear-gradient(135deg, #8a4dff, #e0409b); font-size: 44px; font-weight: 700; line-height: 1; animation: social-art 10s ease-in-out infinite; }
.social-copy { flex: 1; min-width: 0; }
.social-copy small { display: block; color: #d9b8ff; font-size: 19px; font-weight: 700; letter-spacing: 2px; }
.social-copy strong { display: block; margin-top: 2px; overflow: hidden; font-size: 38px; font-weight: 700; line-height: 1.15; letter-spacing: -0.6px; text-overflow: ellipsis; white-space: nowrap; }
.social-action { flex: none; display: flex; align-items: center; gap: 8px; padding: 14px 20px; border-radius: 16px; background: #fff; color: #6b1fb8; font-size: 21px; font-weight: 800; letter-spacing: 0.6px; }
.social-action svg { width: 22px; height: 22px; stroke-width: 3; }
@keyframes social-card { 0%, 5%, 94%, 100% { opacity: 0; } 14%, 84% { opacity: 1; } }
@keyframes social-art {
  0%, 28%, 52%, 100% { transform: none; }
  36% { transform: rotate(-7deg) scale(1.08); }
  44% { transform: rotate(5deg) scale(1.04); }
}`,
    `
<div class="social-card">
  <div class="social-art">@</div>
  <div class="social-copy">
    ${field("small", "FIND ME ONLINE", { key: "social-label", label: "Label" })}
    ${field("strong", "@yourhandle", { key: "social-handle", label: "Handle" })}
  </div>
  <div class="social-action">
    ${field("span", "FOLLOW", { key: "social-button", label: "Button label" })}
    ${lines('<path d="M5 12h14M13 6l6 6-6 6"/>')}
  </div>
</div>`,
  ),
};
