import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { changeFrom } from '@/core/data/write-over'

const MAX_TEAM_NOTE = 5000

/** A running team goal of the person's, with what they have written there about the week that they look back on. */
export type MyGoal = {
  id: string
  title: string
  createdAt: string | null
  isOwner: boolean
  teamSize: number
  note: { content: string; onlyMe: boolean } | null
}

/** The team goals that the person is in and that still run, those they joined first before the others. */
export async function loadMyGoals(uid: string, monday: string): Promise<Answer<MyGoal[]>> {
  const read = backend
    .from('team_members')
    .select(
      'team_visions!inner(id, title, created_at, owner_id, people:team_members(count), team_check_ins(content, only_me))',
    )
    .eq('user_id', uid)
    .is('team_visions.completed_at', null)
    .eq('team_visions.team_check_ins.user_id', uid)
    .eq('team_visions.team_check_ins.week_of', monday)
    .order('joined_at')
    .order('vision_id')
  const answer = await ask(read)
  if (answer.state === 'missing') return { state: 'ready', value: [] }
  return mapAnswer(answer, (rows) =>
    rows.map(({ team_visions: { people, team_check_ins: notes, ...goal } }) => ({
      id: goal.id,
      title: goal.title,
      createdAt: goal.created_at,
      isOwner: goal.owner_id === uid,
      teamSize: Math.max(1, people[0]?.count ?? 1),
      note: notes[0] ? { content: notes[0].content, onlyMe: notes[0].only_me } : null,
    })),
  )
}

/**
 * The team's note with these words below what stands there, once: they, or what they were when they were `tried` before,
 * may have arrived though the answer got lost.
 */
export function withWords(
  stands: string | null,
  words: string,
  mode: 'add' | 'replace',
  tried: readonly string[] = [],
): string {
  const before = stands?.trim() ?? ''
  const ours = [words, ...tried]
  if (!before || mode === 'replace' || ours.includes(before)) return words
  const end = ours.find((one) => before.endsWith(`\n\n${one}`)) ?? ''
  return `${before.slice(0, before.length - end.length).trimEnd()}\n\n${words}`
}

type Sharing = {
  visionId: string
  uid: string
  monday: string
  words: string
  mode: 'add' | 'replace'
  /** The note that the person was shown, which these words may replace. */
  seen: string | null
  tried?: readonly string[]
}

/**
 * Posts words as the person's note of a week on a team goal. What was kept to oneself there stays so, and below a note that
 * another phone has posted meanwhile they are added.
 */
export async function shareNoteToVision({
  visionId,
  uid,
  monday,
  words,
  mode,
  seen,
  tried,
}: Sharing): Promise<Answer<unknown> | 'too long'> {
  let isTooLong = false
  const next = ({ content: stands }: { content?: string }) => {
    const content = withWords(stands ?? null, words.trim(), (stands ?? null) === seen ? mode : 'add', tried)
    isTooLong = content.length > MAX_TEAM_NOTE
    return isTooLong ? {} : { content }
  }
  const note = { vision_id: visionId, user_id: uid, week_of: monday }
  const shared = await surely(`note ${visionId} ${monday}`, () =>
    changeFrom('team_check_ins', note, ['content'], next, { anew: {} }),
  )
  return isTooLong ? 'too long' : shared
}
