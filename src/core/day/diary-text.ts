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

export function htmlToText(html: string | null | undefined): string {
  if (!html) return ''
  // A "<" after the last ">" opens no tag. Left in, thousands of them would each be searched to the end.
  const end = html.lastIndexOf('>') + 1
  const words = html
    .slice(0, end)
    .replace(/<\/p>\s*<p[^>]*>/gi, '\n')
    .replace(/<br\s*\/?>/gi, '\n')
    .replace(/<[^>]+>/g, '')
  return (words + html.slice(end))
    .replace(/&nbsp;/gi, ' ')
    .replace(/&lt;/gi, '<')
    .replace(/&gt;/gi, '>')
    .replace(/&quot;/gi, '"')
    .replace(/&(#0?39|apos);/gi, "'")
    .replace(/&amp;/gi, '&')
    .replace(/(?<![ \t])[ \t]+$/gm, '')
}

/** A page's words on one line. */
export const htmlToPreview = (html: string | null | undefined): string => htmlToText(html).replace(/\s+/g, ' ').trim()
