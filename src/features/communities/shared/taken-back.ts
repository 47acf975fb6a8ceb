import { excerpt, oneLine, within } from '@/core/cut-text'

/** Where posts, thoughts and replies have their words, the ones to know them by first. */
const WORDS = ['title', 'content', 'body']
const QUOTED = 60

type Row = Record<string, unknown>

/** What somebody wrote that doesn't stand in the newer version any more; null where all of it does. */
export function lostWords(before: Row, now: Row): string | null {
  const lost = WORDS.filter((column) => before[column] && before[column] !== now[column])
  return lost[0] ? String(before[lost[0]]) : null
}

/** "“Day 11 without sugar” was": cut between two words, as half a one is a riddle to whoever listens. */
export function quoted(texts: string[]): string {
  const quotes = texts.map((text) => {
    const cut = excerpt(text, Math.floor(QUOTED / texts.length)) ?? ''
    return `“${within(cut === oneLine(text) ? cut : cut.replace(/\s\S*…$/, '…'))}”`
  })
  return `${quotes.join(' and ')} ${texts.length > 1 ? 'were' : 'was'}`
}
