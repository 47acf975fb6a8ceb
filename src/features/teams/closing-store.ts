import { cutText, oneLine } from '@/core/cut-text'
import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed, UNSEEN } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { rowName, updateOne } from '@/core/data/writes'
import { grouped } from '@/core/grouped'
import { nextWeekly } from '@/features/notifications/nudge-rules'
import { layNudges, loadQuietHours, type NudgeWish } from '@/features/notifications/nudges'
import { cancelNotice } from '@/platform/notifications'
import { store } from '@/platform/store'
import { ASK_HOUR, askText, LET_GO_MAX } from './closing-rules'

const goal = (id: string) => rowName('team_visions', { id })

/**
 * "closed": it was completed otherwise, and nothing changed. Null leaves the words that stand there, such as those from another
 * phone; an empty text takes them away.
 */
export async function letGoVision(visionId: string, note: string | null): Promise<Answer<'ok' | 'closed'>> {
  const _note = note === null ? null : cutText(oneLine(note), LET_GO_MAX)
  const answer = await surely(goal(visionId), () => ask(backend.rpc('let_go_vision', { _vision_id: visionId, _note })))
  if (answer.state !== 'ready') return answer
  changed('team_visions')
  return { state: 'ready', value: answer.value === true ? 'ok' : 'closed' }
}

export async function pickVisionBackUp(visionId: string): Promise<boolean> {
  const answer = await surely(goal(visionId), () => ask(backend.rpc('pick_vision_back_up', { _vision_id: visionId })))
  if (answer.state === 'ready') changed('team_visions')
  return answer.state === 'ready' && answer.value === true
}

export type HandedOn = { ok: true; heir: string } | { ok: false; reason: 'alone' | 'not_member' | 'failed' }

/** Makes another member the owner and leaves. Without an heir the server chooses. */
export async function handOnVision(visionId: string, heir: string | null): Promise<HandedOn> {
  const answer = await surely(goal(visionId), () =>
    ask(backend.rpc('hand_on_vision', { _vision_id: visionId, _heir: heir })),
  )
  if (answer.state === 'failed' && answer.message === 'not a member') return { ok: false, reason: 'not_member' }
  if (answer.state !== 'ready') return { ok: false, reason: 'failed' }
  if (!answer.value) return { ok: false, reason: 'alone' }
  changed('team_members', 'team_visions')
  return { ok: true, heir: answer.value }
}

/** The day on which all members are asked what moved, Sunday 0; null turns the question off. */
export const setAskWeekday = (visionId: string, day: number | null) =>
  updateOne('team_visions', visionId, { ask_weekday: day === null ? null : Math.min(6, Math.max(0, Math.round(day))) })

/** Questions from before there was one place for all reminders, by goal. */
const OLD_ASKS = 'wendlow:vision-asks'

async function takeBackOld() {
  const laid = await store.get(OLD_ASKS)
  if (laid === null) return
  const asks = Object.values(JSON.parse(laid) as Record<string, { id: string }>)
  await Promise.all(asks.map(({ id }) => cancelNotice(id).catch(() => {})))
  await store.remove(OLD_ASKS)
}

type AskRow = { team_visions: { id: string; title: string; ask_weekday: number } }

/** The next weekly questions, one for each day on which goals ask. Null: they can't be told. */
async function nextAsks(uid: string): Promise<NudgeWish[] | null> {
  await takeBackOld().catch(() => {})
  if (!uid) return []
  const read = backend
    .from('team_members')
    .select('team_visions!inner(id, title, ask_weekday)')
    .eq('user_id', uid)
    .is('team_visions.completed_at', null)
    .not('team_visions.ask_weekday', 'is', null)
    .limit(100)
    .setHeader(UNSEEN, '1')
  const [answer, quiet] = await Promise.all([ask(read) as Promise<Answer<AskRow[]>>, loadQuietHours()])
  if (answer.state !== 'ready') return answer.state === 'missing' ? [] : null
  const goals = answer.value.map((row) => row.team_visions).sort((a, b) => a.title.localeCompare(b.title))
  return [...grouped(goals, (goal) => goal.ask_weekday)].flatMap(([weekday, asking]) => {
    const at = nextWeekly(weekday, ASK_HOUR, quiet, new Date())
    const data = { url: asking.length === 1 ? `/team/${asking[0]?.id}` : '/teams' }
    return at ? [{ kind: 'vision', at, content: { ...askText(asking.map(({ title }) => title)), data } }] : []
  })
}

/** Lays the weekly questions of the person's goals, for nobody none. */
export const syncVisionAsks = (uid: string): Promise<unknown> => layNudges('vision', () => nextAsks(uid))
