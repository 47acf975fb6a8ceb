import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { isMissing } from '@/core/data/missing'
import { writeOver } from '@/core/data/write-over'

export const MAX_NOTE = 5000

/** What somebody wrote about a week of a goal. Each has one. */
export type TeamNote = { id: string; userId: string; content: string; onlyMe: boolean }

export type TeamMilestone = { id: string; title: string; targetPct: number /** Null: not yet. */; hitAt: string | null }

type NoteRow = { id: string; user_id: string; content: string; only_me: boolean }

const COLUMNS = ['id', 'user_id', 'content', 'only_me'] as const
const toNote = (row: NoteRow): TeamNote => ({
  id: row.id,
  userId: row.user_id,
  content: row.content,
  onlyMe: row.only_me,
})

/** The notes of a week, named by its Monday. Those that others keep to themselves aren't among them. */
export async function loadNotes(visionId: string, monday: string): Promise<Answer<TeamNote[]>> {
  const read = backend
    .from('team_check_ins')
    .select('id, user_id, content, only_me')
    .eq('vision_id', visionId)
    .eq('week_of', monday)
  const answer = await ask(read)
  return mapAnswer(answer, (value) => value.map(toNote))
}

export type NoteWords = Pick<TeamNote, 'content' | 'onlyMe'>

const columnsOf = ({ content, onlyMe }: Partial<NoteWords>) => ({
  content: content === undefined ? undefined : cutText(content.trim(), MAX_NOTE),
  only_me: onlyMe,
})

/**
 * Writes the person's note of a week, over the one that they have `seen`: the weekly review or another phone may have posted
 * a longer one meanwhile.
 */
export async function saveNote(
  visionId: string,
  uid: string,
  monday: string,
  words: NoteWords,
  seen: Partial<NoteWords>[],
): Promise<Answer<TeamNote>> {
  const mine = { vision_id: visionId, user_id: uid, week_of: monday }
  const asked = { seen: seen.map(columnsOf), anew: {}, back: COLUMNS, isMissing }
  return mapAnswer(await writeOver('team_check_ins', mine, columnsOf(words), asked), toNote)
}

/** Tells the server how far the goal is with the plans of whoever leads it, so that all see the same milestones reached. */
export async function reachMilestones(visionId: string, overall: number): Promise<Answer<unknown>> {
  const answer = await ask(backend.rpc('reach_milestones_with_plans', { _vision_id: visionId, _overall: overall }))
  if (answer.state === 'ready') changed('team_visions')
  return answer
}

/** From the nearest on. The server ticks them off as the board moves. */
export async function loadMilestones(visionId: string): Promise<Answer<TeamMilestone[]>> {
  const read = backend.from('team_milestones').select('id, title, target_pct, hit_at').eq('vision_id', visionId)
  const answer = await ask(read.order('target_pct'))
  if (answer.state !== 'ready') return answer
  const value = answer.value.map(({ id, title, target_pct: targetPct, hit_at: hitAt }) => ({
    id,
    title,
    targetPct,
    hitAt,
  }))
  return { state: 'ready', value }
}
