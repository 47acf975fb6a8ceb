import { wordsOrNull } from '@/core/cut-text'
import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { noteOnce } from '@/core/data/missing'
import { writeOver } from '@/core/data/write-over'
import { monthOf } from '@/core/days'
import { store } from '@/platform/store'

export const ANSWERS = [
  { answer: 'still_true', label: 'Still true' },
  { answer: 'changed', label: 'Changed' },
  { answer: 'resting', label: 'Resting' },
] as const
export type RevisitAnswer = (typeof ANSWERS)[number]['answer']

export const MAX_REVISIT_NOTE = 500
/** Goals are asked about on so many days of a month, from its first. */
const REVISIT_DAYS = 1
/** Nobody is asked about more goals in a month. */
const MAX_VISIONS = 2

export const revisitDue = (day: string): boolean => Number(day.slice(8)) <= REVISIT_DAYS

const firstOf = (day: string) => `${monthOf(day)}-01`

export type Revisit = { answer: RevisitAnswer | null; note: string | null }
export type RevisitGoal = Revisit & { id: string; title: string; why: string | null }

/** The goals that a person is asked about, with what they have answered this month: the running ones they joined first. */
export async function loadRevisitVisions(uid: string, day: string): Promise<Answer<RevisitGoal[]>> {
  const read = backend
    .from('team_members')
    .select('team_visions!inner(id, title, why, vision_revisits(answer, note))')
    .eq('user_id', uid)
    .is('team_visions.completed_at', null)
    .eq('team_visions.vision_revisits.user_id', uid)
    .eq('team_visions.vision_revisits.month', firstOf(day))
    .order('joined_at')
    .order('vision_id')
    .limit(MAX_VISIONS)
  const answer = await ask(read)
  if (answer.state === 'missing') {
    noteOnce('vision_revisits', '[growth] vision_revisits is not in the database yet, Still true stays hidden')
  }
  if (answer.state !== 'ready') return answer
  const value = answer.value.map(({ team_visions: { id, title, why, vision_revisits: given } }) => ({
    id,
    title,
    why: why?.trim() || null,
    note: given[0]?.note ?? null,
    answer: ANSWERS.find((known) => known.answer === given[0]?.answer)?.answer ?? null,
  }))
  return { state: 'ready', value }
}

export type RevisitWords = { answer: RevisitAnswer | null; note: string }
type Seen = { answer?: string | null; note?: string | null }

const columnsOf = ({ answer, note }: Seen) => ({
  answer: answer ?? undefined,
  note: wordsOrNull(note, MAX_REVISIT_NOTE),
})

/** One answer a goal and month. Changed, it goes over the one that the person has `seen`. */
export const saveRevisit = (
  visionId: string,
  uid: string,
  day: string,
  words: Seen,
  seen: Seen[],
): Promise<Answer<unknown>> =>
  writeOver('vision_revisits', { vision_id: visionId, user_id: uid, month: firstOf(day) }, columnsOf(words), {
    seen: seen.map(columnsOf),
    anew: { local_date: day },
  })

const awayKey = (uid: string, day: string) => `wendlow:still-true:dismissed:${uid}:${firstOf(day)}`

/** The goals that were put off for this month, on this phone. */
export async function loadPutOff(uid: string, day: string): Promise<string[]> {
  try {
    const ids: unknown = JSON.parse((await store.get(awayKey(uid, day))) ?? '[]')
    return Array.isArray(ids) ? ids : []
  } catch {
    return []
  }
}

export const keepPutOff = (uid: string, day: string, ids: string[]): Promise<void> =>
  store.set(awayKey(uid, day), JSON.stringify(ids)).catch(() => {})

export const revisitDraftKey = (uid: string, visionId: string, day: string) =>
  `wendlow:still-true:draft:${uid}:${visionId}:${firstOf(day)}`
