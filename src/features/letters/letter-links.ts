import { shareText } from '@/platform/share'
import { arrivalLabel } from './arrival-label'

/** The query of a letter's link, and of the letters' page that opens it. */
export const LETTER_PARAM = 'letter'

export const letterLink = (token: string): string => `wendlownative://letters?${LETTER_PARAM}=${token}`

/** The token in a link, in a pasted text or by itself; null where there is none. */
export function parseLetterToken(text: string | null | undefined): string | null {
  const typed = (text ?? '').trim()
  const found = /[?&](?:letter|token)=([a-z\d]+)/i.exec(typed) ?? /\/letters?\/([a-z\d]+)/i.exec(typed)
  const token = found?.[1] ?? typed
  return /^[\da-f]{32,128}$/i.test(token) ? token.toLowerCase() : null
}

/** Offers a letter's link to the phone's share sheet. Closing the sheet is no failure. */
export async function shareLetterLink(token: string, deliverAt?: string): Promise<void> {
  const opens = deliverAt ? ` It opens ${arrivalLabel(deliverAt)}.` : ''
  const lines = [
    `I wrote you a letter on Wendlow.${opens}`,
    letterLink(token),
    'If the link does not open, paste it into Letters in the app.',
  ]
  await shareText(lines.join('\n')).catch(() => {})
}
