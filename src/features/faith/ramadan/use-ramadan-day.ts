import type { Answer } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { loadAnswers, loadRamadanDays, type RamadanAnswer } from '../faith-store'
import type { RamadanDay } from './ramadan-rules'

export type DayNotes = { day: RamadanDay; answer: RamadanAnswer | null }

async function loadNotes(uid: string, date: string): Promise<Answer<DayNotes>> {
  const [days, answers] = await Promise.all([loadRamadanDays(uid, date, date), loadAnswers(uid, date, date)])
  if (days.state !== 'ready') return days
  if (answers.state !== 'ready') return answers
  const blank = { onDate: date, fasting: null, taraweeh: false, quranPages: null }
  return { state: 'ready', value: { day: days.value[0] ?? blank, answer: answers.value[0] ?? null } }
}

/** What somebody noted on one date of their Ramadan. */
export const useRamadanDay = (uid: string, date: string | null) =>
  useLoad(uid && date ? `ramadan:${uid}:${date}` : null, () => loadNotes(uid, date ?? ''), [
    'ramadan_days',
    'ramadan_answers',
  ])
