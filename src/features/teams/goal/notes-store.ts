import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing-day'

export const MAX_NOTE = 5000

/** What somebody wrote about a week of a goal. Each has one. */
export type TeamNote = { id: string; userId: string; content: string; onlyMe: boolean }

export type TeamMilestone = { id: string; title: string; targetPct: number /** Null: not yet. */; hitAt: string | null }

type NoteRow = { id: string; user_id: string; content: string; only_me: boolean }

const COLUMNS = 'id, user_id, content, only_me'
const toNote = (row: NoteRow): TeamNote => ({
  id: row.id,
  userId: row.user_id,
  content: row.content,
  onlyMe: row.only_me,
})

/** The notes of a week, named by its Monday. Those that others keep to themselves aren't among them. */
export async function loadNotes(visionId: string, monday: string): Promise<Answer<TeamNote[]>> {
  const read = backend.from('team_check_ins').select(COLUMNS).eq('vision_id', visionId).eq('week_of', monday)
  const answer = await ask(read, isMissing)
  return mapAnswer(answer, (value) => value.map(toNote))
}

type Words = Pick<TeamNote, 'content' | 'onlyMe'>

/**
 * Writes the person's note of a week, over one that they know: the weekly review or another phone may have posted a longer one
 * meanwhile. "clash" then says that nothing was written, and the note is the one that stands there.
 */
export async function saveNote(
  visionId: string,
  uid: string,
  monday: string,
  { content, onlyMe }: Words,
  seen: readonly string[],
): Promise<Answer<{ note: TeamNote; clash: boolean }>> {
  const mine = { vision_id: visionId, user_id: uid, week_of: monday }
  const found = await ask(backend.from('team_check_ins').select(COLUMNS).match(mine).maybeSingle(), isMissing)
  if (found.state !== 'ready') return found
  const stands = found.value && toNote(found.value)
  if (stands && stands.content !== content.trim() && !seen.some((one) => one.trim() === stands.content)) {
    return { state: 'ready', value: { note: stands, clash: true } }
  }
  const row = {
    ...mine,
    only_me: onlyMe,
    content: cutText(content.trim(), MAX_NOTE),
  }
  const write = backend.from('team_check_ins').upsert(row, { onConflict: 'vision_id,user_id,week_of' })
  const answer = await ask(write.select(COLUMNS).single(), isMissing)
  return mapAnswer(answer, (value) => ({ note: toNote(value), clash: false }))
}

/** From the nearest on. The server ticks them off as the board moves. */
export async function loadMilestones(visionId: string): Promise<Answer<TeamMilestone[]>> {
  const read = backend.from('team_milestones').select('id, title, target_pct, hit_at').eq('vision_id', visionId)
  const answer = await ask(read.order('target_pct'), isMissing)
  if (answer.state !== 'ready') return answer
  const value = answer.value.map(({ id, title, target_pct: targetPct, hit_at: hitAt }) => ({
    id,
    title,
    targetPct,
    hitAt,
  }))
  return { state: 'ready', value }
}
