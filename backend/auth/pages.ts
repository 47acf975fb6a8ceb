/*
 * Wraps finished HTML in a whole styled page that browsers are told not to store, and turns plain
 * text into something that can stand in such HTML. Neither part calls the other: whoever builds a
 * body escapes the typed text in it first, because the page takes the body as it stands.
 */
import type { Answer } from '../http.ts'

/**
 * One pass replaces each sign by its character number, so `<` becomes `&#60;` and the new `&`
 * isn't escaped again. Quotes are included, so the result also fits into a quoted attribute.
 */
export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)

/**
 * `pre-line` on an article keeps the line breaks of a mail's plain text, which would otherwise be
 * shown as spaces.
 */
const STYLE = `
  body { margin: 0; padding: 48px 18px; background: #f6f3ee; color: #26221c; font: 16px/24px system-ui, sans-serif }
  main { max-width: 420px; margin: 0 auto; padding: 28px; background: #fff; border-radius: 18px; box-shadow: 0 1px 3px #0002 }
  h1 { margin: 0 0 4px; font-size: 22px; line-height: 30px }
  p { margin: 0 0 20px; color: #6b645a }
  label { display: block; margin: 20px 0 6px; font-size: 14px; color: #6b645a }
  input { box-sizing: border-box; width: 100%; padding: 12px; border: 1px solid #cfc8bc; border-radius: 10px; font: inherit }
  button { width: 100%; min-height: 44px; margin-top: 10px; padding: 10px 14px; border: 1px solid #cfc8bc;
    border-radius: 10px; background: #fff; color: inherit; font: inherit; text-align: left; cursor: pointer }
  button.main { border: 0; background: #2f5d50; color: #fff; text-align: center }
  button.plain { border: 0; color: #6b645a; text-align: center }
  article { padding: 14px 0; border-top: 1px solid #ece7de; white-space: pre-line }
  article a { color: #2f5d50; overflow-wrap: anywhere }
  article b { display: block } article small { color: #6b645a }`

/** A page of the local backend itself. `body` is finished HTML: escape whatever somebody typed. */
export function page(title: string, body: string, status = 200): Answer {
  // The title is put in unescaped, just like the body.
  const head = `<meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>`
  return {
    status,
    headers: { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' },
    body: `<!doctype html><html lang="en">${head}<style>${STYLE}</style><main>${body}</main></html>`,
  }
}
