import { cutText, oneLine } from '@/core/cut-text'
import type { Echo } from '@/core/joins'
import { inOrder } from '@/core/joins'
import { type Anniversary, anniversariesFor } from './anniversaries'

export type OldPage = { id: string; date: string; text: string; mood: string | null }

/** An old page that comes back. Without a sentence to quote it is only named. */
export type PageEcho = Pick<OldPage, 'id' | 'date' | 'mood'> & { label: string; sentence: string | null }

export type PhotoCandidate = {
  id: string
  date: string
  path: string
  /** Kept with the day itself, or with its diary page. */
  from: 'day' | 'diary'
}

/** The photos of one day, and how many it has. */
export type PhotoEcho = { date: string; label: string; photos: PhotoCandidate[]; total: number }

/** What other features recall: a letter, a piece of writing, a book. */
export type MindEcho = Echo & { label: string }

const MOST = 3
const KINDS = ['letter', 'writing', 'library']

/** One sentence worth quoting: the first that isn't too short, cut at a word where it is too long. */
export function pickSentence(text: string | null, min = 24, max = 180): string | null {
  const line = oneLine(text ?? '')
  if (line.length < min) return null
  // A mark ends a sentence only before a blank: not in "5.2 km".
  const sentence = line.split(/(?<=[.!?]) /).find(({ length }) => length >= min) ?? line
  if (sentence.length <= max) return sentence
  const cut = cutText(sentence, max)
  const blank = cut.lastIndexOf(' ')
  return `${(blank > min ? cut.slice(0, blank) : cut).trimEnd()}…`
}

/** The dearest day's page that has a sentence to quote, or else the dearest day's page. */
export function pickEcho(today: string, pages: readonly OldPage[], withWeek = false): PageEcho | null {
  const byDate = new Map(pages.map((page) => [page.date, page]))
  const echoes = anniversariesFor(today, undefined, withWeek).flatMap(({ date, label }): PageEcho[] => {
    const page = byDate.get(date)
    return page ? [{ id: page.id, date, label, mood: page.mood, sentence: pickSentence(page.text) }] : []
  })
  return echoes.find(({ sentence }) => sentence !== null) ?? echoes[0] ?? null
}

/** What other features recall of these days, each once, the dearest days first. */
export function pickMindEchoes(today: string, echoes: readonly Echo[], limit = MOST): MindEcho[] {
  const days = new Map(anniversariesFor(today).map((day) => [day.date, day]))
  const taken = new Map<string, { echo: Echo; day: Anniversary }>()
  for (const echo of echoes) {
    const day = days.get(echo.date)
    const key = `${echo.kind}:${echo.id}`
    if (day && !taken.has(key)) taken.set(key, { echo, day })
  }
  return inOrder([...taken.values()], KINDS, ({ echo }) => echo.kind)
    .sort((a, b) => b.day.weight - a.day.weight)
    .slice(0, Math.max(0, limit))
    .map(({ echo, day }) => ({ ...echo, label: day.label }))
}

/** The photos of the dearest day that has some; never a mix of days. */
export function pickPhotoEchoes(today: string, photos: readonly PhotoCandidate[], limit = MOST): PhotoEcho | null {
  for (const { date, label } of anniversariesFor(today)) {
    const ofDay = new Map(photos.filter((photo) => photo.date === date).map((photo) => [photo.from + photo.id, photo]))
    if (ofDay.size === 0) continue
    const inRow = inOrder([...ofDay.values()], ['day', 'diary'], ({ from }) => from)
    return { date, label, photos: inRow.slice(0, limit), total: inRow.length }
  }
  return null
}

/** Opens today's page with the old sentence as its question. */
export function answerPath({ label, sentence }: PageEcho, today: string): string {
  const question = sentence && `${label}, you wrote: “${sentence}” Is this still true?`
  return `/diary?date=${today}${question ? `&q=${encodeURIComponent(question)}` : ''}`
}
