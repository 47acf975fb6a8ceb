import { store } from '@/platform/store'
import { type Answer, ask, mapAnswer } from '../data/answer'
import { backend } from '../data/backend'
import { changed } from '../data/changed'
import { type OutboxItem, outboxOf, queueWrite, type SenderAnswer } from '../data/outbox'
import type { DayKind } from './day-lines'

/** What a person lets their day page collect, and Today suggest. */
export type DaySettings = {
  hidden_kinds: DayKind[]
  /** Today may show one gentle idea. */
  suggestions: boolean
  /** Today may show a support card on days that look heavy. */
  support_card: boolean
}

export const DEFAULT_DAY_SETTINGS: DaySettings = { hidden_kinds: [], suggestions: true, support_card: true }

const copyKey = (uid: string) => `wendlow:day-settings:${uid}`

const overDefaults = (stored: Partial<Record<keyof DaySettings, unknown>> | null | undefined): DaySettings => ({
  hidden_kinds: (stored?.hidden_kinds ?? DEFAULT_DAY_SETTINGS.hidden_kinds) as DayKind[],
  suggestions: (stored?.suggestions ?? DEFAULT_DAY_SETTINGS.suggestions) as boolean,
  support_card: (stored?.support_card ?? DEFAULT_DAY_SETTINGS.support_card) as boolean,
})

const keep = (uid: string, settings: DaySettings) => store.set(copyKey(uid), JSON.stringify(settings)).catch(() => {})

/** The settings last known on this phone, or null. */
export async function keptDaySettings(uid: string): Promise<DaySettings | null> {
  try {
    const stored = JSON.parse((await store.get(copyKey(uid))) ?? 'null')
    return stored && overDefaults(stored)
  } catch {
    return null
  }
}

/** What a person turns on or off: a kind of line on their day, or what Today may show. */
export type DayChoice = DayKind | 'suggestions' | 'support_card'

export function chosen(settings: DaySettings, choice: DayChoice, on: boolean): DaySettings {
  if (choice === 'suggestions' || choice === 'support_card') return { ...settings, [choice]: on }
  const others = settings.hidden_kinds.filter((kind) => kind !== choice)
  return { ...settings, hidden_kinds: on ? others : [...others, choice] }
}

/** What was chosen on this phone and isn't sent yet. */
const waitingChoices = async (uid: string) => (await outboxOf(uid)).filter(({ kind }) => kind === 'day_choice')

const readSettings = async (uid: string): Promise<Answer<DaySettings>> => {
  const row = backend.from('day_settings').select('hidden_kinds, suggestions, support_card').eq('user_id', uid)
  return mapAnswer(await ask(row.maybeSingle()), overDefaults)
}

/** Always full settings: with `error` they are those last known on this phone. Not available: the server has none. */
export async function loadDaySettings(
  uid: string,
): Promise<{ available: boolean; settings: DaySettings; error: boolean }> {
  // What is sent while a slow answer is on its way isn't in that, and waits no more when it comes.
  const [before, answer] = await Promise.all([waitingChoices(uid), readSettings(uid)])
  if (answer.state === 'missing') return { available: false, settings: DEFAULT_DAY_SETTINGS, error: false }
  if (answer.state === 'failed') {
    return { available: true, settings: (await keptDaySettings(uid)) ?? DEFAULT_DAY_SETTINGS, error: true }
  }
  const choices = [...before, ...(await waitingChoices(uid))]
  const settings = choices.reduce((now, { key, data }) => chosen(now, key as DayChoice, data === true), answer.value)
  void keep(uid, settings)
  return { available: true, settings, error: false }
}

/** For whoever shows a day. Rejects while nobody knows what is hidden: a new phone that can't reach the server. */
export async function knownDaySettings(uid: string): Promise<DaySettings> {
  // What was chosen here and isn't sent yet holds at once, however long the server takes.
  const kept = (await waitingChoices(uid)).length > 0 && (await keptDaySettings(uid))
  if (kept) return kept
  const { settings, error } = await loadDaySettings(uid)
  if (error && !(await keptDaySettings(uid))) throw new Error("The day's settings were not read")
  return settings
}

/** Turns one of them on or off: at once on this phone, and on the server as soon as it can be reached. False: not kept. */
export async function chooseForDay(uid: string, choice: DayChoice, on: boolean): Promise<boolean> {
  const before = (await keptDaySettings(uid)) ?? DEFAULT_DAY_SETTINGS
  if (!(await queueWrite(uid, 'day_choice', choice, on))) return false
  await keep(uid, chosen(before, choice, on))
  changed('day_settings')
  return true
}

const saveDaySettings = (uid: string, settings: DaySettings): Promise<Answer<unknown>> =>
  ask(
    backend
      .from('day_settings')
      .upsert({ user_id: uid, ...settings, updated_at: new Date().toISOString() }, { onConflict: 'user_id' }),
  )

/** Sends one choice, over whatever another phone has chosen meanwhile. */
export async function sendDayChoice(uid: string, { key, data }: OutboxItem<boolean>): Promise<SenderAnswer> {
  const now = await readSettings(uid)
  if (now.state === 'missing') return { status: 'sent' }
  const answer = now.state === 'ready' ? await saveDaySettings(uid, chosen(now.value, key as DayChoice, data)) : now
  if (answer.state !== 'failed') return { status: 'sent' }
  return { status: answer.why === 'offline' ? 'offline' : 'retry' }
}
