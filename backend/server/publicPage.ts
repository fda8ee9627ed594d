import { html, raw } from "hono/html";

/** A page for people who aren't signed in: it needs no script and nothing else from the server. */
export function publicPage(title: string, content: unknown, head: unknown = "") {
  return html`<!doctype html>
    <html lang="es-PE">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <meta name="robots" content="noindex, nofollow" />
        <title>${title}</title>
        ${head}
        <style>
          ${raw(styles)}
        </style>
      </head>
      <body>
        <main>${content}</main>
      </body>
    </html>`;
}

const styles = `
  body { margin: 0; background: #f3f4ef; color: #16211b; font: 15px/1.4 system-ui, sans-serif;
    font-variant-numeric: tabular-nums; overflow-wrap: anywhere; }
  main { max-width: 420px; margin: 16px auto; padding: 24px 16px; border: 1px solid #dde0d7;
    border-radius: 18px; background: #fff; }
  h1, h2, p, dl, dd { margin: 0; }
  h1 { font-size: 20px; }
  h2 { font-size: 15px; }
  header, footer, .center { text-align: center; }
  section, footer { margin-top: 16px; padding-top: 16px; border-top: 1px solid #dde0d7; }
  main > section:first-child { margin-top: 0; border-top: 0; }
  header p, dt, th, .small { color: #4c5a52; font-size: 13px; }
  h1 + p { margin-top: 4px; }
  .mail p + p { margin-top: 12px; }
  .number { font-size: 24px; font-weight: 700; }
  .cancelled { display: inline-block; padding: 4px 12px; border-radius: 8px; background: #fce4e1;
    color: #ad241b; font-weight: 700; }
  dl > div, .total { display: flex; justify-content: space-between; gap: 16px; padding: 2px 0; }
  dd { text-align: right; }
  table { width: 100%; border-collapse: collapse; }
  th, td { padding: 4px 12px 4px 0; text-align: left; vertical-align: top; }
  td:first-child { white-space: nowrap; }
  tr > :last-child:not([colspan]) { padding-right: 0; text-align: right; white-space: nowrap; }
  .total { align-items: baseline; font-size: 17px; font-weight: 600; }
  .total strong { font-size: 24px; }
  pre { margin: 0; overflow-x: auto; font-size: 12px; }
  ol { margin: 0; padding-left: 24px; }
  li { padding: 4px 0; }
  code { padding: 0 4px; border-radius: 8px; background: #e9ebe4; }
  .action { display: block; margin: 12px 0; padding: 12px 16px; border-radius: 12px; background: #0a6847;
    color: #fff; font-size: 17px; font-weight: 600; text-align: center; text-decoration: none; }
  .action:focus-visible { outline: 2px solid #0a6847; outline-offset: 2px; }
  .action.quiet { border: 1px solid #bfc5ba; background: #fff; color: #16211b; }
  .notice { padding: 12px 16px; border-radius: 12px; background: #fdefcf; color: #8a5200; }
  svg { width: 160px; height: 160px; shape-rendering: crispedges; }
  @media print { body { background: none; } main { margin: 0 auto; border: 0; } }
`;
