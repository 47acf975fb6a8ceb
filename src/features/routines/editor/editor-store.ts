import { type Answer, failed, mapAnswer } from '@/core/data/answer'
import { clearDraft, readDraft } from '@/core/data/drafts'
import { FAITH_ENABLED } from '@/core/switches'
import { placeAfter, type Routine } from '../routine-rules'
import { loadRamadanTimes, loadRoutines, saveRamadanTime } from '../routines-store'
import { inTurn, loadWhole, saveRoutine } from '../save-routine'
import { startingPoints } from '../templates'
import { blankDraft, draftFrom, draftOf, type EditorDraft, isDraft, sameTime } from './draft-rules'

/** What the editor is opened for: a routine that is there, a starting point, or a blank page of either kind. */
export type Subject = { id?: string; template?: string; kind?: string }

const kindOf = ({ kind }: Subject) => (kind === 'skincare' ? 'skincare' : 'routine')

/** The name of its draft on the phone. */
export const subjectKey = (subject: Subject): string => subject.id ?? `new:${subject.template ?? kindOf(subject)}`

/** Where a new routine ends. Its steps are written after it: without them it hasn't arrived, and the form keeps them. */
export const ENDS_IN = 'routine_steps.routine_id'

/** The form as nobody has touched it; null when its routine is gone. */
export async function loadFresh(uid: string, subject: Subject): Promise<Answer<EditorDraft | null>> {
  if (subject.id) return mapAnswer(await loadWhole(subject.id), (routine) => routine && draftOf(routine))
  const routines = await loadRoutines(uid)
  if (routines.state === 'missing') return routines
  const place = routines.state === 'ready' ? placeAfter(routines.value) : null
  const template = startingPoints(FAITH_ENABLED).find(({ key }) => key === subject.template)
  const value = template ? draftFrom(template, place) : blankDraft(kindOf(subject), new Date().getHours(), place)
  return { state: 'ready', value }
}

/** The same on opening. A draft that the phone has kept can be gone on with while the routine is out of reach. */
export async function loadStart(uid: string, subject: Subject, key: string): Promise<Answer<EditorDraft | null>> {
  const [fresh, kept] = await Promise.all([loadFresh(uid, subject), readDraft(key)])
  if (kept !== null && !isDraft(kept)) await clearDraft(key)
  else if (kept !== null && fresh.state === 'failed')
    return { state: 'ready', value: blankDraft(kindOf(subject), new Date().getHours(), null) }
  return fresh
}

const RAMADAN_FAILED = "Saved. The Ramadan time didn't save, try again."

/**
 * Its failure holds the sentence of what went wrong. `onNewer` is told of the routine as another phone has left it: the person
 * is to see that first.
 */
export async function saveDraft(
  uid: string,
  draft: EditorDraft,
  onNewer: (routine: Routine) => void,
): Promise<Answer<null>> {
  const stored = await inTurn(async () => saveRoutine(uid, draft, draft.sortOrder ?? (await placeAtEnd(uid, draft.id))))
  if (!stored.ok && stored.newer) onNewer(stored.newer)
  if (!stored.ok) return failed(stored.why, stored.error)
  const saved = { state: 'ready', value: null } as const
  if (draft.ramadanAt === undefined) return saved
  const times = await loadRamadanTimes(uid)
  if (times.state === 'missing') return saved
  if (times.state === 'failed') return failed(times.why, RAMADAN_FAILED)
  const wanted = sameTime(draft.ramadanAt)
  if (wanted === sameTime(times.value[stored.id])) return saved
  const timed = await saveRamadanTime(uid, stored.id, wanted)
  return timed.state === 'ready' ? saved : failed(timed.state === 'failed' ? timed.why : 'refused', RAMADAN_FAILED)
}

async function placeAtEnd(uid: string, id: string): Promise<number> {
  const routines = await loadRoutines(uid)
  return routines.state === 'ready' ? placeAfter(routines.value.filter((routine) => routine.id !== id)) : 0
}
