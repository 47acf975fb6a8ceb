/**
 * Diary pages are stored as HTML, a paragraph a line, and written as plain text. Pages that were written elsewhere may
 * hold more HTML than this writes.
 */
export function textToHtml(text: string): string {
  const lines = text.split('\n')
  const first = lines.findIndex((line) => line.trim())
  if (first < 0) return ''
  const last = lines.findLastIndex((line) => line.trim())
  return lines
    .slice(first, last + 1)
    .map((line) => `<p>${line.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')}</p>`)
    .join('')
}

/** What is read has no spaces at the end of its lines. */
export const trimLineEnds = (text: string): string => text.replace(/(?<![ \t])[ \t]+$/gm, '')

export function htmlToText(html: string | null | undefined): string {
  if (!html) return ''
  // No tag reaches past the next "<": one that stands for itself takes no words along.
  const text = html
    .replace(/<\/p>\s*<p[^<>]*>/gi, '\n')
    .replace(/<br\s*\/?>/gi, '\n')
    .replace(/<[/!a-z][^<>]*>/gi, '')
    .replace(/&nbsp;/gi, ' ')
    .replace(/&lt;/gi, '<')
    .replace(/&gt;/gi, '>')
    .replace(/&quot;/gi, '"')
    .replace(/&(#0?39|apos);/gi, "'")
    .replace(/&amp;/gi, '&')
  return trimLineEnds(text)
}

/** A page's words on one line. */
export const htmlToPreview = (html: string | null | undefined): string => htmlToText(html).replace(/\s+/g, ' ').trim()
