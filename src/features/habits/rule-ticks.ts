import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissing } from '@/core/data/missing'
import { deleteOne, updateOne } from '@/core/data/writes'
import { isoDay, shiftDay } from '@/core/days'
import { isDue, scheduleFrom } from '@/features/habit-rows/streak-rules'
import { loadSessions, loadStored, MOVING_KINDS, sessionInterval } from '@/features/health/metrics-store'
import {
  type HabitRuleRow,
  type MadeTick,
  onDay,
  RULE_METRICS,
  type RuleMetric,
  type RuleNumbers,
  ticksDue,
} from './rule-tick-rules'
import { canBackfill, type DayStatus, dayOf, deleteDay, NOBODY, writeDay } from './ticks-store'

/** What to say of a rule's tick that wasn't taken back. */
export const UNTICK_WORDS = {
  'tick:yours': 'That tick is yours now, so it was left as it is.',
  'tick:signed_out': 'Sign in again to undo this.',
}

/** Not available: the server has no rules, and the feature hides. */
export type RulesLoad = { rules: HabitRuleRow[]; available: boolean; failed: boolean }

const log = (step: string, error: unknown) =>
  console.warn(`[rules] ${step} failed`, (error as { message?: string } | null)?.message ?? '')

/** The person's rules, or one habit's, oldest first. */
export async function loadRules(uid: string, habitId?: string): Promise<RulesLoad> {
  try {
    const mine = backend
      .from('habit_rules')
      .select('id, habit_id, metric, threshold, active, created_at')
      .eq('user_id', uid)
    const { data, error } = await (habitId ? mine.eq('habit_id', habitId) : mine).order('created_at')
    if (error) return { rules: [], available: !isMissing(error), failed: !isMissing(error) }
    const rules = data.map((rule) => ({ ...rule, threshold: Number(rule.threshold) }))
    return { rules, available: true, failed: false }
  } catch {
    return { rules: [], available: true, failed: true }
  }
}

/** Gives a habit its rule, or changes the one it has, and switches it on. Sent once more it finds its own. */
export const saveRule = (
  uid: string,
  habitId: string,
  metric: RuleMetric,
  threshold: number,
): Promise<Answer<unknown>> => surely(`rule ${habitId}`, () => writeRule(uid, habitId, metric, threshold))

async function writeRule(uid: string, habitId: string, metric: RuleMetric, threshold: number) {
  const mine = backend.from('habit_rules').select('id').match({ user_id: uid, habit_id: habitId })
  const found = await ask(mine.order('created_at').limit(1))
  if (found.state !== 'ready') return found
  const known = found.value[0]?.id
  const rule = { metric, threshold, active: true }
  if (known) return updateOne('habit_rules', known, rule)
  return ask(backend.from('habit_rules').insert({ user_id: uid, habit_id: habitId, ...rule }))
}

export const setRuleActive = (ruleId: string, active: boolean) => updateOne('habit_rules', ruleId, { active })

export const removeRule = (ruleId: string) => deleteOne('habit_rules', ruleId)

/** The habits that rules ticked on a day, by their ids. Null: it can't be told. */
export async function loadRuleTicks(uid: string, day: string): Promise<Record<string, MadeTick> | null> {
  const { data, error } = await backend
    .from('habit_logs')
    .select('id, habit_id, rule_id')
    .eq('user_id', uid)
    .eq('date', day)
    .eq('ticked_by_rule', true)
  if (error) return null
  return Object.fromEntries(data.map((log) => [log.habit_id, { logId: log.id, ruleId: log.rule_id }]))
}

/** The tick that a rule made on a habit's day; null where the day is open or the person's own. */
export async function ruleTickOf(habitId: string, day: string): Promise<Answer<MadeTick | null>> {
  const found = await ask(
    backend
      .from('habit_logs')
      .select('id, rule_id, ticked_by_rule')
      .eq('habit_id', habitId)
      .eq('date', day)
      .maybeSingle(),
  )
  if (found.state !== 'ready') return found
  const log = found.value
  return { state: 'ready', value: log?.ticked_by_rule ? { logId: log.id, ruleId: log.rule_id } : null }
}

type DayNumbers = Partial<Record<RuleMetric, number>>

/** What the phone's records, the person and the sessions say of a day. */
async function storedNumbers(uid: string, day: string): Promise<DayNumbers> {
  const [stored, sessions] = await Promise.all([loadStored(uid, day, day), loadSessions(uid, day, day)])
  const today = sessions.rows.filter((session) => session.local_date === day)
  const moving = today.filter(({ kind }) => MOVING_KINDS.has(kind))
  const sum = <T>(list: T[], of: (item: T) => number | null | undefined) =>
    list.reduce((total, item) => total + (Number(of(item)) || 0), 0) || undefined
  const steps = stored.days.get(day)?.steps
  const minutes = sum(moving, (session) => {
    const span = sessionInterval(session)
    return span && (span.end - span.start) / 60_000
  })
  return {
    steps:
      steps?.healthConnect ??
      steps?.manual ??
      sum(
        today.filter(({ kind }) => kind === 'walk'),
        (walk) => walk.steps,
      ),
    active_min: minutes && Math.round(minutes),
    distance_m: sum(moving, (session) => session.distance_m),
  }
}

/** The larger of what is stored and what was just measured. */
function larger(stored: DayNumbers, measured: RuleNumbers[string] = {}): DayNumbers {
  const numbers = { ...stored }
  for (const metric of RULE_METRICS) {
    const number = measured[metric]
    if (number != null) numbers[metric] = Math.max(number, stored[metric] ?? number)
  }
  return numbers
}

/**
 * Ticks the habits whose numbers are reached today, or were yesterday where its numbers come too, and answers how many.
 * Call it whenever fresh numbers arrive.
 */
export async function applyRules(uid: string, numbers: RuleNumbers = {}, now = new Date()): Promise<number> {
  if (!uid) return 0
  const rules = (await loadRules(uid)).rules.filter(({ active }) => active)
  if (rules.length === 0) return 0
  const today = isoDay(now)
  const yesterday = shiftDay(today, -1)
  const days = numbers[yesterday] ? [yesterday, today] : [today]
  const habitIds = [...new Set(rules.map((rule) => rule.habit_id))]
  const ruleIds = rules.map(({ id }) => id)
  try {
    const [stored, logs, skips, habits] = await Promise.all([
      Promise.all(days.map(async (day) => [day, larger(await storedNumbers(uid, day), numbers[day])] as const)),
      backend.from('habit_logs').select('habit_id, date').in('habit_id', habitIds).in('date', days),
      backend.from('habit_rule_skips').select('rule_id, date').in('rule_id', ruleIds).in('date', days),
      backend.from('habits').select('id, archived_at, frequency, custom_days').in('id', habitIds),
    ])
    if (logs.error || skips.error || habits.error) return 0
    const isOpen = ({ archived_at, frequency, custom_days }: (typeof habits.data)[number], day: string) =>
      !archived_at && isDue(scheduleFrom(frequency, custom_days), day)
    const ticks = ticksDue(rules, {
      numbers: Object.fromEntries(stored),
      logged: new Set(logs.data.map(({ habit_id, date }) => onDay(habit_id, date))),
      skipped: new Set(skips.data.map(({ rule_id, date }) => onDay(rule_id, date))),
      days,
      due: new Set(
        days.flatMap((day) => habits.data.filter((habit) => isOpen(habit, day)).map(({ id }) => onDay(id, day))),
      ),
    })
    if (ticks.length === 0) return 0
    // A day that was written since it was read keeps what it says.
    const { data, error } = await backend
      .from('habit_logs')
      .upsert(
        ticks.map(({ ruleId, habitId, date }) => ({
          habit_id: habitId,
          user_id: uid,
          date,
          status: 'done',
          rule_id: ruleId,
          ticked_by_rule: true,
        })),
        { onConflict: 'habit_id,date', ignoreDuplicates: true },
      )
      .select('id')
    if (error) log('tick', error)
    return data?.length ?? 0
  } catch (error) {
    log('tick', error)
    return 0
  }
}

/** Takes a rule's tick back, and keeps the rule from ticking the habit again that day. `UNTICK_WORDS` are its refusals. */
export async function undoRuleTick(logId: string, ruleId: string, day: string): Promise<Answer<unknown>> {
  const { data } = await backend.auth.getSession()
  const uid = data.session?.user.id
  if (!uid) return failed('refused', 'tick:signed_out')
  // First the skip: should the rest fail, the rule still leaves the day alone.
  const skip = await ask(
    backend
      .from('habit_rule_skips')
      .upsert({ rule_id: ruleId, user_id: uid, date: day }, { onConflict: 'rule_id,date', ignoreDuplicates: true }),
  )
  if (skip.state !== 'ready') return skip
  const gone = await ask(backend.from('habit_logs').delete().eq('id', logId).eq('rule_id', ruleId).select('id'))
  if (gone.state !== 'ready' || gone.value.length > 0) return gone
  const left = await ask(backend.from('habit_logs').select('id').eq('id', logId).maybeSingle())
  return left.state === 'ready' && left.value ? failed('refused', 'tick:yours') : left
}

/**
 * Takes a habit's tick back, wherever that is asked for. One that a rule made goes in a way that the rule remembers, or the
 * next steps would bring it back; a screen that shows whose it is hands it over.
 */
export async function untick(
  uid: string,
  habitId: string,
  day: string,
  shown?: MadeTick | null,
): Promise<Answer<unknown>> {
  // Whose tick it is is read in turn as well, or the deletion would lie over a newer tick.
  return surely(dayOf(habitId, day), async () => {
    const found = shown ? { state: 'ready' as const, value: shown } : await ruleTickOf(habitId, day)
    if (found.state === 'failed') return found
    const { logId = '', ruleId } = (found.state === 'ready' && found.value) || {}
    return ruleId ? undoRuleTick(logId, ruleId, day) : deleteDay(uid, habitId, day)
  })
}

type PastDay = { uid: string; habitId: string; date: string; status: DayStatus; today: string }

/** Sets one of the days before today, or clears it with the status null. */
export async function setPastStatus({ uid, habitId, date, status, today }: PastDay): Promise<Answer<unknown>> {
  if (!uid) return NOBODY
  if (!canBackfill(date, today)) return failed('refused', 'Too long ago')
  if (status === null) return untick(uid, habitId, date)
  return writeDay({
    habit_id: habitId,
    user_id: uid,
    date,
    status,
    note: null,
    completed_at: new Date().toISOString(),
  })
}
