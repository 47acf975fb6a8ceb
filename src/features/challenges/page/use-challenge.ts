import { within } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { useAction, useLastPress } from '@/ui/screen-kit'
import {
  asOf,
  type ChallengeView,
  type DayLog,
  joinChallenge,
  keepsWhole,
  leaveChallenge,
  loadChallengeView,
  sendCheer,
  setChallengePrivate,
} from '../challenge-store'

/** Begins the key of each cheer, which says itself why it didn't go. */
export const CHEER = 'cheer:'

/** One challenge, and what the person can do there. */
export function useChallenge(id: string) {
  const uid = useUserId()
  const today = useToday()
  const load = useLoad(
    uid && id ? `challenge:${uid}:${id}:${today}` : null,
    () => loadChallengeView(id, uid, today),
    ['challenges', 'challenge_members', 'challenge_logs', 'cheers'],
    {
      name: `challenge:${id}`,
      keeps: keepsWhole,
      of: (answer) => {
        const circle = answer.state === 'ready' ? answer.value?.challenge.circleId : null
        return circle ? `circle:${circle}` : null
      },
    },
  )
  const action = useAction({ perKey: true })
  const { data } = load
  const loaded = data?.state === 'ready' && data.value ? asOf(data.value, today) : null
  const update = (partOf: (now: ChallengeView) => Partial<ChallengeView>) =>
    load.change((now) => {
      if (now.state !== 'ready' || !now.value) return now
      const shown = asOf(now.value, today)
      return { ...now, value: { ...shown, ...partOf(shown) } }
    })
  const show = (part: Partial<ChallengeView>) => update(() => part)
  /** Whoever leaves while another change is on its way has left, whatever becomes of that. */
  const showMember = (part: Partial<NonNullable<ChallengeView['membership']>>) =>
    update(({ membership }) => ({ membership: membership && { ...membership, ...part } }))

  const listing = useLastPress<boolean>('kept off challenges', {
    failed: "That didn't change. Check your connection and try again.",
    stored: (challenge, isPrivate) => challenge === id && showMember({ private: isPrivate }),
  })
  const mine = loaded?.membership
  const membership = mine ? { ...mine, private: listing.shown(id, mine.private) } : null

  return {
    uid,
    today,
    load,
    view: loaded && { ...loaded, membership },
    action,
    /** Today's log as it is stored now: it counts before the board is read anew. */
    showLog: (todayLog: DayLog | null) =>
      update(({ board, membership, todayLog: before }) => {
        const more = (todayLog?.amount ?? 0) - (before?.amount ?? 0)
        const days = Number(todayLog !== null) - Number(before !== null)
        const others = board?.hereToday?.filter((one) => one !== uid) ?? null
        const isNew = before === null && todayLog !== null && !membership?.private
        const counted = board && {
          ...board,
          hereToday: isNew && others ? [...others, uid] : todayLog ? board.hereToday : others,
          total: board.total + more,
          myTotal: board.myTotal + more,
          myDays: board.myDays + days,
        }
        return { todayLog, board: counted }
      }),
    join: (isPrivate: boolean) =>
      action.run('join', () => joinChallenge(id, uid, isPrivate), {
        failed: "Couldn't join. Check your connection and try again.",
        after: () => show({ membership: { private: isPrivate, leftAt: null } }),
      }),
    setPrivate: (isPrivate: boolean) =>
      listing.press(id, !isPrivate, isPrivate, (next) => setChallengePrivate(id, uid, next)),
    /** Why that didn't change. */
    listingError: listing.errorOf(id),
    cheer: (to: string, name: string) => {
      const write = async () => {
        const result = await sendCheer(to, id, today)
        if (result === 'not_allowed') return `${within(name)} can't be cheered here right now.`
        if (result === 'failed') return "That cheer didn't go. Check your connection and try again."
        return null
      }
      return action.run(CHEER + to, write, { after: () => update(({ sentTo }) => ({ sentTo: [...sentTo, to] })) })
    },
    leave: () =>
      action.run('leave', () => leaveChallenge(id, uid), {
        failed: "Couldn't leave just now. Check your connection and try again.",
        after: () => showMember({ leftAt: new Date().toISOString() }),
      }),
  }
}

export type ChallengeActions = ReturnType<typeof useChallenge>
