import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { countedFrom, readAll } from '@/core/data/reads'
import { updateOne } from '@/core/data/writes'

export const LISTS = {
  crisis_signal: {
    label: 'Crisis signal',
    hint: 'Stays visible with a note; the author sees helplines; you get a push',
  },
  harm_detail: { label: 'Harm detail', hint: 'Held, never public until a person reviews it' },
  slur: { label: 'Slurs', hint: 'Held for review' },
  spam: { label: 'Spam', hint: 'Held for review' },
}
export type ListName = keyof typeof LISTS

export const STARTER_CRISIS = [
  'kill myself',
  'want to die',
  'end my life',
  'end it all',
  'suicide',
  'self harm',
  'cut myself',
  'no reason to live',
  'better off without me',
  'khudkushi',
  'mar jana chahta',
  'mar jana chahti',
]

type Word = { word: string; category: string; active: boolean }

export async function loadWords(): Promise<Answer<Word[]>> {
  const all = await readAll<Word>((from, to) =>
    backend.from('safety_keywords').select('word, category, active', countedFrom(from)).order('word').range(from, to),
  )
  return all.failed ? failed('refused') : { state: 'ready', value: all.rows }
}

const ABOUT = 'word lists'

export const turnWord = (word: string, active: boolean) =>
  surely(ABOUT, () => updateOne('safety_keywords', { word }, { active }))

/** Puts words into a list. One that is there already is switched on and moves here. Answers the sentence of a failure. */
export async function addWords(words: string[], category: ListName): Promise<string | null> {
  const rows = words.map((word) => ({ word, category, active: true }))
  const answer = await surely(ABOUT, () => ask(backend.from('safety_keywords').upsert(rows, { onConflict: 'word' })))
  return answer.state === 'ready' ? null : 'Not added. What you typed is still here. Try again.'
}
