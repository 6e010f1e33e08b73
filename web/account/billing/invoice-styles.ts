/** The look of printed invoices, with the letters that the page brings along. */
export const invoiceStyles = (origin: string) => `
  @font-face { font-family: Inter; font-weight: 100 900; src: url("${origin}/assets/invoice/inter-latin-ext-wght-normal.woff2"); }
  @font-face {
    font-family: Inter; font-weight: 100 900; src: url("${origin}/assets/invoice/inter-latin-wght-normal.woff2");
    unicode-range: U+0000-00FF, U+2000-206F, U+20AC, U+2122;
  }
  * { box-sizing: border-box; margin: 0; print-color-adjust: exact; }
  body { max-width: 794px; margin: 0 auto; background: #fff; color: #1e1b2e; font: 13px/1.5 Inter, system-ui, sans-serif; }
  dl { display: grid; }
  dt, small { display: block; color: #6d6886; font-size: 11px; }
  dt { font-weight: 600; letter-spacing: .06em; text-transform: uppercase; }
  dd { font-weight: 600; overflow-wrap: anywhere; }
  header { display: grid; grid-template-columns: 1fr auto; gap: 28px 20px; padding: 36px 40px 28px; background: #2a1a5e; color: #fff; }
  header dt, header small { color: #cfc5f5; }
  header dl { grid-column: 1 / -1; grid-template-columns: repeat(4, 1fr); gap: 16px; padding-top: 20px; border-top: 1px solid #ffffff33; }
  .brand { display: flex; align-items: center; gap: 12px; font-size: 17px; }
  .brand i { display: grid; place-items: center; width: 44px; height: 44px; border-radius: 12px; background: #7c5cff; font: 800 22px Inter, sans-serif; }
  .brand small { letter-spacing: .12em; text-transform: uppercase; }
  .number { text-align: right; }
  h1 { font-size: 30px; font-weight: 800; line-height: 1.1; letter-spacing: .08em; text-transform: uppercase; }
  .pill { display: inline-flex; align-items: center; gap: 6px; padding: 1px 10px; border-radius: 20px; background: #d7f7e2; color: #0f5735; font-size: 12px; }
  .pill::before { content: ""; width: 7px; height: 7px; border-radius: 50%; background: currentColor; }
  .pill.yellow { background: #fdf0c4; color: #6b4500; }
  .pill.red { background: #fde0e0; color: #8f1d1d; }
  .pill.blue { background: #dceafd; color: #1b4a8a; }
  main { display: grid; gap: 16px; padding: 28px 40px; }
  .webinar { padding: 18px 20px; border-left: 4px solid #7c5cff; border-radius: 8px; background: #f5f2ff; overflow-wrap: anywhere; }
  .webinar h2 { font-size: 18px; line-height: 1.35; }
  .webinar > span, td span { display: inline-block; padding: 1px 8px; border-radius: 6px; background: #e7e0ff; color: #43298f; font-size: 12px; font-weight: 600; }
  .webinar dl { grid-template-columns: repeat(3, auto); justify-content: start; gap: 8px 40px; margin-top: 14px; padding-top: 12px; border-top: 1px solid #ddd4fb; }
  h3 { margin-top: 8px; font-size: 14px; }
  table { width: 100%; border-collapse: collapse; }
  th { padding: 8px 0; border-bottom: 2px solid #2a1a5e; color: #6d6886; font-size: 11px; text-align: left; text-transform: uppercase; }
  td { padding: 12px 12px 12px 0; border-bottom: 1px solid #e8e5f1; vertical-align: top; overflow-wrap: anywhere; }
  td em { color: #6d6886; font-size: 11px; font-style: normal; font-weight: 400; }
  th:last-child, td:last-child { padding-right: 0; text-align: right; font-variant-numeric: tabular-nums; white-space: nowrap; }
  .totals { justify-self: end; width: 290px; }
  .totals > div { display: flex; justify-content: space-between; align-items: center; padding: 8px 14px; font-variant-numeric: tabular-nums; }
  .totals .grand { border-radius: 8px; background: #2a1a5e; color: #fff; }
  .grand dt { color: #cfc5f5; }
  .grand dd { font-size: 20px; font-weight: 800; }
  .reference { grid-template-columns: 1fr 1fr; gap: 12px 24px; padding: 16px 20px; border: 1px solid #e8e5f1; border-radius: 8px; }
  .reference dd { font: 12px/1.5 ui-monospace, monospace; word-break: break-all; }
  footer { display: flex; justify-content: space-between; align-items: center; gap: 24px; padding: 18px 40px; background: #f4f3f8; color: #6d6886; font-size: 11px; }
  section, tr, .totals, .reference, footer { break-inside: avoid; }
  @page { margin: 0; }
  @media print { body { max-width: none; } }
`;
