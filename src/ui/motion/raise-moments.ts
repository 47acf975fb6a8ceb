import { isoDay } from '@/core/days'
import { t } from '@/core/look/texts'
import { store } from '@/platform/store'
import { streakMilestone } from './milestones'

export type MomentCard = {
  /** The number on the seal; with 0 and no mark there is no seal. */
  value: number
  unit: string
  mark?: 'tick' | 'leaf'
  kicker?: string
  title: string
  sub: string
  milestone: boolean
}

const SHOWN_KEY = 'wendlow.sealMoments.v1'
const LAST_DAY_KEY = 'wendlow.keptCard.lastDay'
const REMEMBERED = 400

let receiver: ((card: MomentCard) => void) | null = null

/** The mounted host takes the cards; one that is raised without a host is dropped. */
export function receiveMoments(receive: (card: MomentCard) => void) {
  receiver = receive
  return () => {
    if (receiver === receive) receiver = null
  }
}

let queue: Promise<unknown> = Promise.resolve()

/** One after another, so that two moments raised together don't lose each other's mark. A failing store shows both. */
function firstTime(decide: () => Promise<boolean>): Promise<boolean> {
  const answer = queue.then(decide).catch(() => true)
  queue = answer
  return answer
}

const firstOf = (id: string) =>
  firstTime(async () => {
    const shown: string[] = JSON.parse((await store.get(SHOWN_KEY)) ?? '[]')
    if (shown.includes(id)) return false
    await store.set(SHOWN_KEY, JSON.stringify([...shown, id].slice(-REMEMBERED)))
    return true
  })

const firstToday = () =>
  firstTime(async () => {
    const today = isoDay(new Date())
    if ((await store.get(LAST_DAY_KEY)) === today) return false
    await store.set(LAST_DAY_KEY, today)
    return true
  })

/** Today's page is written; at most one card a day. */
export const keptMoment = {
  async show({ days, title, sub }: { days: number; title?: string; sub?: string }) {
    if (!(await firstToday())) return
    const milestone = days > 0 ? streakMilestone(days) : null
    if (milestone && (await firstOf(`streak:${days}`))) {
      const unit = t(days === 1 ? 'kept.unit.day' : 'kept.unit.days')
      receiver?.({ value: days, unit, ...milestone, milestone: true })
      return
    }
    receiver?.({
      value: days,
      unit: t('kept.unit.inARow'),
      title: title ?? t('kept.title'),
      sub: sub ?? (days > 0 ? t.plural(days, 'kept.days') : t('kept.saved')),
      milestone: false,
    })
  },
}

type SealMoment = { id: string; value: number; unit: string; title: string; sub: string }

/** Something reached that has a number; once for each id. */
export const sealMoment = {
  async show({ id, value, unit, title, sub }: SealMoment) {
    if (await firstOf(id)) receiver?.({ value, unit, title, sub, milestone: true })
  },
}

type FinishMoment = { kind: 'finished' | 'letgo'; id: string; title: string; sub?: string }

/** A plan or team goal has ended; once for each id and way of ending. */
export const finishMoment = {
  async show({ kind, id, title, sub }: FinishMoment) {
    if (!(await firstOf(`${kind}:${id}`))) return
    const end = kind === 'finished' ? 'finished' : 'letgo'
    receiver?.({
      value: 0,
      unit: t(`finish.seal.${end}`),
      mark: end === 'finished' ? 'tick' : 'leaf',
      kicker: t(`finish.kicker.${end}`),
      title,
      sub: sub ?? t(`finish.sub.${end}`),
      milestone: true,
    })
  },
}
