import { mapAnswer } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { loadAnswers, loadRamadanDays, type RamadanAnswer } from '../faith-store'
import type { RamadanDay } from './ramadan-rules'

/**
 * What somebody noted on one date of their Ramadan: its marks, and the answer to its question. Each is there without the
 * other; null as long as it isn't known.
 */
export function useRamadanDay(uid: string, date: string) {
  const marks = useLoad(
    uid ? `ramadan-marks:${uid}:${date}` : null,
    async () =>
      mapAnswer(
        await loadRamadanDays(uid, date, date),
        ([day]): RamadanDay => day ?? { onDate: date, fasting: null, taraweeh: false, quranPages: null },
      ),
    ['ramadan_days'],
    `ramadan:${date}`,
  )
  const written = useLoad(
    uid ? `ramadan-answer:${uid}:${date}` : null,
    async () =>
      mapAnswer(await loadAnswers(uid, date, date), ([answer = null]): { answer: RamadanAnswer | null } => ({
        answer,
      })),
    ['ramadan_answers'],
  )
  return {
    marks,
    written,
    day: marks.data?.state === 'ready' ? marks.data.value : null,
    note: written.data?.state === 'ready' ? written.data.value : null,
    /** What is marked shows ahead of the server. */
    change: (marked: Partial<RamadanDay>) =>
      marks.change((now) => (now.state === 'ready' ? { ...now, value: { ...now.value, ...marked } } : now)),
  }
}
