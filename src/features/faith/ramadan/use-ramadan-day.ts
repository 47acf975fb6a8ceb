import { mapAnswer } from '@/core/data/answer'
import { readDraft } from '@/core/data/drafts'
import { useLoad } from '@/core/data/use-load'
import { shiftDay } from '@/core/days'
import { answerDraftKey, loadAnswers, loadRamadanDays } from '../faith-store'
import { eveningBefore, type RamadanDay, type RamadanYear } from './ramadan-rules'

/**
 * What somebody noted on one date of their Ramadan: its marks, and the answer to its question. Each is there without the
 * other; null as long as it isn't known.
 */
export function useRamadanDay(uid: string, year: RamadanYear | null, date: string) {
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
  const written = useLoad(uid ? `ramadan-answer:${uid}:${date}` : null, async () => {
    const before = shiftDay(date, -1)
    const [answers, begun] = await Promise.all([loadAnswers(uid, before, date), readDraft(answerDraftKey(uid, before))])
    return mapAnswer(answers, (found) => ({ found, isBegun: begun !== null }))
  }, ['ramadan_answers'])
  const evening = year && eveningBefore(year, date)
  const known = written.data?.state === 'ready' ? written.data.value : null
  const answer = known?.found.findLast(({ writtenOn }) => writtenOn === date || writtenOn === evening) ?? null
  return {
    marks,
    written,
    day: marks.data?.state === 'ready' ? marks.data.value : null,
    /** `writtenOn` is the day under which its words are kept. */
    note: known && { answer, writtenOn: answer?.writtenOn ?? (evening && known.isBegun ? evening : date) },
    /** What is marked shows ahead of the server. */
    change: (marked: Partial<RamadanDay>) =>
      marks.change((now) => (now.state === 'ready' ? { ...now, value: { ...now.value, ...marked } } : now)),
  }
}
