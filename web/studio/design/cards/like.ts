/*
 * Describes a small card that asks viewers to like and share: a thumb in a blue tile with a
 * heading and a message beside it. The two texts are styled by their tags within the copy block,
 * so changing a field's tag would lose its style.
 */
import { field, lines, type OverlayCard, wrapOverlayHtml } from "./overlay-card.ts";

/**
 * Drawn in the 24 by 24 view box of the shared icon helper, which strokes it in the text colour,
 * here white.
 */
const thumb =
  '<path d="M7 10.5v9.5H4v-9.5z"/><path d="M7 10.5 11.5 3a2.4 2.4 0 0 1 2.4 2.8L13.2 9h5.3a2 2 0 0 1 2 2.4l-1.4 7A2 2 0 0 1 17.1 20H7"/>';

/**
 * The card is fully visible from 1.4 s to 8.2 s of its 10 s. Within that time the ring bursts
 * outwards between 2.2 s and 4.7 s, while the thumb tilts most at 2.7 s. The cycle has to stay
 * equal to the 10s in the CSS.
 */
export const like: OverlayCard = {
  id: "like",
  name: "Like & share",
  description: "A small nudge",
  icon: "thumb_up",
  box: { x: 0.64, y: 0.78, w: 0.31, h: 0.16 },
  cycle: 10000,
  html: wrapOverlayHtml(
    `
.like-card { display: flex; align-items: center; gap: 26px; height: 100%; padding: 0 30px; border-radius: 26px; background: linear-gradient(100deg, #101a24, #1b2733); color: #fff; animation: like-card 10s ease-in-out infinite; }
.like-art { position: relative; flex: none; display: grid; place-items: center; width: 92px; height: 92px; border-radius: 26px; background: #2f6bff; }
.like-art svg { width: 52px; height: 52px; animation: like-thumb 10s ease-in-out infinite; }
.like-burst { position: absolute; inset: -14px; border: 5px solid #7fa6ff; border-radius: 38px; animation: like-burst 10s ease-out infinite; }
.like-copy { flex: 1; min-width: 0; }
.like-copy strong { display: block; font-size: 36px; font-weight: 700; line-height: 1.15; letter-spacing: -0.6px; }
.like-copy span { display: block; margin-top: 6px; color: #b9c6d2; font-size: 25px; line-height: 1.25; }
@keyframes like-card { 0%, 5%, 93%, 100% { opacity: 0; } 14%, 82% { opacity: 1; } }
@keyframes like-burst {
  0%, 22%, 47%, 100% { opacity: 0; transform: scale(0.65); }
  25% { opacity: 0.75; transform: scale(0.8); }
  42% { opacity: 0; transform: scale(1.17); }
}
@keyframes like-thumb { 0%, 22%, 34%, 100% { transform: none; } 27% { transform: rotate(-9deg) scale(1.12); } }`,
    `
<div class="like-card">
  <div class="like-art"><i class="like-burst"></i>${lines(thumb)}</div>
  <div class="like-copy">
    ${field("strong", "Like what you see?", { key: "like-heading", label: "Heading", isLong: true })}
    ${field("span", "Share it with a friend", { key: "like-message", label: "Message", isLong: true })}
  </div>
</div>`,
  ),
};
