/*
 * Describes a lower-third card that introduces a speaker with initials, a label, the name and the
 * role. The markup begins with the name, and the flex order of -1 moves the label above it and the
 * initials to the left, so the order on screen differs from that in the source.
 */
import { field, type OverlayCard, wrapOverlayHtml } from "./overlay-card.ts";

/**
 * The parts come in one after another within the 10 s: the card is opaque at 1.2 s, the accent bar
 * has its full height at 1.6 s and the copy rests at 1.9 s. The name's field is marked as
 * single-line, yet a long name may wrap onto a second line before it is clamped; the role is cut
 * after one. The left padding of 46 pixels keeps the content clear of the 14 pixel accent bar.
 */
export const speaker: OverlayCard = {
  id: "speaker",
  name: "Speaker reveal",
  description: "Name & role",
  icon: "record_voice_over",
  box: { x: 0.05, y: 0.76, w: 0.52, h: 0.18 },
  cycle: 10000,
  html: wrapOverlayHtml(
    `
.speaker-card { position: relative; display: flex; align-items: center; gap: 30px; height: 100%; padding: 0 40px 0 46px; overflow: hidden; border-radius: 0 26px 26px 0; background: linear-gradient(100deg, #0e1c26, #15303a); color: #fff; animation: speaker-card 10s ease-in-out infinite; }
.speaker-accent { position: absolute; inset: 0 auto 0 0; width: 14px; background: #7ef0d0; animation: speaker-accent 10s ease-in-out infinite; }
.speaker-initials { order: -1; flex: none; display: grid; place-items: center; width: 108px; height: 108px; border-radius: 30px; background: #7ef0d0; color: #0b2f28; font-size: 46px; font-weight: 800; }
.speaker-copy { flex: 1; display: flex; flex-direction: column; min-width: 0; animation: speaker-copy 10s ease-in-out infinite; }
.speaker-name { display: -webkit-box; overflow: hidden; font-size: 52px; font-weight: 700; line-height: 1.1; letter-spacing: -1px; text-wrap: balance; -webkit-box-orient: vertical; -webkit-line-clamp: 2; }
.speaker-role { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; color: #b7cdd3; font-size: 30px; line-height: 1.25; }
.speaker-label { order: -1; color: #7ef0d0; font-size: 20px; font-weight: 700; letter-spacing: 3px; }
@keyframes speaker-card { 0%, 4%, 95%, 100% { opacity: 0; } 12%, 84% { opacity: 1; } }
@keyframes speaker-accent { 0%, 5%, 95%, 100% { transform: scaleY(0); } 16%, 85% { transform: none; } }
@keyframes speaker-copy {
  0%, 9%, 96%, 100% { opacity: 0; transform: translateX(-14px); }
  19%, 84% { opacity: 1; transform: none; }
}`,
    `
<div class="speaker-card">
  <i class="speaker-accent"></i>
  <div class="speaker-copy">
    ${field("strong", "Your speaker", { key: "speaker-name", label: "Name" })}
    ${field("span", "Role, company", { key: "speaker-role", label: "Role" })}
    ${field("small", "NOW SPEAKING", { key: "speaker-label", label: "Label" })}
  </div>
  ${field("div", "YS", { key: "speaker-initials", label: "Initials" })}
</div>`,
  ),
};
