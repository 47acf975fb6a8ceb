import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { sentAgain, surely } from '@/core/data/last-press'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { type Row, rowName, updateOne } from '@/core/data/writes'
import { monthOf } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import type { ChallengeBoard } from '@/features/challenges/challenge-rules'
import {
  archiveChallenge,
  createChallenge,
  deleteLog,
  joinChallenge,
  leaveChallenge,
  loadBoards,
  loadLog,
  saveLog,
} from '@/features/challenges/challenge-store'
import { heavyDay } from '@/features/health/heavy-day'
import { ramadanOn } from '@/features/routines/away-rules'
import { loadAways } from '@/features/routines/routines-store'
import { store } from '@/platform/store'
import { toast } from '@/ui/motion/toast'
import {
  challengeTitle,
  isFull,
  type MissionDef,
  type MissionProgress,
  type MonthlyTheme,
  offered,
  toDef,
  toTheme,
} from './mission-rules'
import { isMissing, loadMonth } from './themes-store'

export type MonthMissions = {
  theme: MonthlyTheme
  missions: MissionDef[]
  /** By the mission's id. */
  mine: Record<string, MissionProgress>
  /** By the challenge's id. */
  boards: Record<string, ChallengeBoard>
  /** They couldn't be read. */
  incomplete: boolean
}

/** Only a day that is plainly not heavy has room for missions. */
export const missionsQuiet = async (uid: string): Promise<boolean> => (await heavyDay(uid)) !== false

/** Null: the month has no missions. Throws when they can't be read. */
export async function loadThisMonth(uid: string, day: string): Promise<MonthMissions | null> {
  const month = await loadMonth(day)
  if (month.state === 'failed') throw new Error('The month could not be read')
  if (month.state === 'missing' || !month.theme) return null
  const theme = toTheme(month.theme)
  const all = month.defs.map(toDef)
  const [progress, aways] = await Promise.all([
    ask(
      backend
        .from('mission_progress')
        .select('mission_id, state, challenge_id, challenges(ends_on, archived_at, challenge_logs(local_date))')
        .eq('user_id', uid)
        .eq('challenges.challenge_logs.user_id', uid)
        .eq('challenges.challenge_logs.local_date', day)
        .in(
          'mission_id',
          all.map(({ id }) => id),
        ),
      isMissing,
    ),
    loadAways(uid, day),
  ])
  if (progress.state === 'missing') return null
  if (progress.state === 'failed') throw new Error(progress.message)
  const mine = Object.fromEntries(
    progress.value.map(({ mission_id, state, challenge_id, challenges }) => {
      // Nothing can be counted in a challenge that was put away: the mission is there to be tried anew.
      const isAway = challenges !== null && challenges.archived_at !== null
      return [
        mission_id,
        {
          missionId: mission_id,
          state: isAway && state === 'active' ? 'let_go' : (state as MissionProgress['state']),
          challengeId: isAway ? null : challenge_id,
          countedOn: challenges?.challenge_logs[0]?.local_date,
          endsOn: isAway ? null : (challenges?.ends_on ?? null),
        },
      ]
    }),
  )
  const counted = Object.values(mine).flatMap(({ challengeId }) => challengeId ?? [])
  const boards = await loadBoards(counted, day)
  const fasting = aways.state === 'ready' && ramadanOn(aways.value, day) !== null
  return {
    theme,
    missions: offered(all, mine, theme.gentle || fasting),
    mine,
    boards: boards.state === 'ready' ? boards.value : {},
    incomplete: boards.state !== 'ready',
  }
}

export type TryResult = 'ok' | 'limit' | 'failed'

/** Let go and tried again at once, its challenge is left first and then joined. */
const inOrder = <T>(uid: string, missionId: string, write: () => Promise<T>) =>
  inTurnOf(`mission ${uid} ${missionId}`, write)

/** Takes a mission on. One that is counted in days or amounts gets a challenge of its own, or its earlier one back. */
export const tryMission = (uid: string, mission: MissionDef, month: MonthMissions, today: string): Promise<TryResult> =>
  inOrder(uid, mission.id, () => takeOn(uid, mission, month, today))

async function takeOn(uid: string, mission: MissionDef, month: MonthMissions, today: string): Promise<TryResult> {
  const earlier = month.mine[mission.id]
  if (earlier?.state === 'active') return 'ok'
  if (isFull(month, today)) return 'limit'

  const challenge = mission.kind === 'once' ? null : await challengeFor(uid, mission, earlier, today)
  if (challenge === 'failed') return 'failed'
  const row = { user_id: uid, mission_id: mission.id, state: 'active', challenge_id: challenge, done_on: null }
  const saved = await surely(rowName('mission_progress', own(uid, mission.id)), () =>
    ask(backend.from('mission_progress').upsert(row, { onConflict: 'user_id,mission_id' }), isMissing),
  )
  if (saved.state === 'ready') return 'ok'
  if (saved.state === 'missing' || !saved.message.includes('mission:limit')) return 'failed'
  // Three were begun on another phone: nobody waits for this one's days.
  if (challenge && earlier?.challengeId === challenge) await leaveChallenge(challenge, uid)
  else if (challenge) {
    // What is put away counts nothing: the next press begins another one.
    for (const [key, id] of asked) if (id === challenge) asked.delete(key)
    await archiveChallenge(challenge)
  }
  return 'limit'
}

/**
 * The ids of challenges that were asked for: the same at every press, or a lost answer would leave two. They are random, as
 * whoever could work one out would learn from the server whether it is taken.
 */
const asked = new Map<string, string>()

function challengeId(key: string): string {
  const id = asked.get(key) ?? uuidv4()
  asked.set(key, id)
  return id
}

async function challengeFor(
  uid: string,
  mission: MissionDef,
  earlier: MissionProgress | undefined,
  today: string,
): Promise<string | 'failed'> {
  const hasEnded = earlier?.endsOn ? earlier.endsOn < today : false
  if (earlier?.challengeId && !hasEnded) {
    const joined = await joinChallenge(earlier.challengeId, uid)
    return joined.state === 'ready' ? earlier.challengeId : 'failed'
  }
  const challenge = {
    id: challengeId(`${uid} ${mission.id} ${hasEnded ? today : ''}`),
    uid,
    circleId: null,
    title: challengeTitle(mission.title),
    kind: mission.kind === 'amount' ? 'amount' : 'days',
    unit: mission.kind === 'amount' ? mission.unit : null,
    target: mission.target,
    days: mission.days,
    startsOn: today,
  } as const
  // One whose answer got lost would run without its mission.
  const made = await sentAgain(() => createChallenge(challenge))
  return made.state === 'ready' ? made.value : 'failed'
}

/** Nobody sees here what was written beside the day on the challenge's own page: the note offers it back. */
async function takeBack(uid: string, id: string, date: string): Promise<boolean> {
  const log = await loadLog(id, uid, date)
  if (log.state !== 'ready' || (await deleteLog(id, uid, date)).state !== 'ready') return false
  const before = log.value
  const undo = () => saveLog({ id, uid, date }, before ?? {}, [])
  if (before?.note) toast.show({ text: 'Taken back, with the note you wrote there.', undo })
  return true
}

/** Counts today, or takes that back. A day that is there already keeps the note that was written beside it. */
export async function countToday(uid: string, progress: MissionProgress, today: string): Promise<boolean> {
  const { challengeId, countedOn } = progress
  if (!challengeId) return false
  if (countedOn === today) return takeBack(uid, challengeId, today)
  const day = { challenge_id: challengeId, user_id: uid, local_date: today }
  const once = { onConflict: 'challenge_id,user_id,local_date', ignoreDuplicates: true }
  const counted = await surely(rowName('challenge_logs', day), () =>
    ask(backend.from('challenge_logs').upsert(day, once), isMissing),
  )
  return counted.state === 'ready'
}

const own = (uid: string, missionId: string) => ({ user_id: uid, mission_id: missionId })

async function move(uid: string, missionId: string, to: Pick<Row<'mission_progress'>, 'state' | 'done_on'>) {
  const mine = own(uid, missionId)
  const moved = await surely(rowName('mission_progress', mine), () => updateOne('mission_progress', mine, to))
  return moved.state === 'ready'
}

export const markDone = (uid: string, missionId: string, today: string): Promise<boolean> =>
  move(uid, missionId, { state: 'done', done_on: today })

/** What was counted stays, for when it is tried again. */
export const letGo = (uid: string, { missionId, challengeId }: MissionProgress): Promise<boolean> =>
  inOrder(uid, missionId, async () => {
    if (!(await move(uid, missionId, { state: 'let_go', done_on: null }))) return false
    if (challengeId) await leaveChallenge(challengeId, uid)
    return true
  })

const asideKey = (uid: string, day: string) => `wendlow:missions:not-this:${uid}:${monthOf(day)}-01`

/** The missions that the person doesn't want to see again this month. */
export async function loadAside(uid: string, day: string): Promise<string[]> {
  try {
    const ids: unknown = JSON.parse((await store.get(asideKey(uid, day))) ?? '[]')
    return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : []
  } catch {
    return []
  }
}

export const saveAside = (uid: string, day: string, ids: string[]): Promise<void> =>
  store.set(asideKey(uid, day), JSON.stringify(ids)).catch(() => {})
