import { store } from '@/platform/store'
import { backend } from '../data/backend'
import { isMissing } from '../data/missing-day'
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

const keep = (uid: string, settings: DaySettings) =>
  void store.set(copyKey(uid), JSON.stringify(settings)).catch(() => {})

/** The settings last known on this phone, or null. */
export async function keptDaySettings(uid: string): Promise<DaySettings | null> {
  try {
    const stored = JSON.parse((await store.get(copyKey(uid))) ?? 'null')
    return stored && overDefaults(stored)
  } catch {
    return null
  }
}

/** Always full settings: with `error` they are those last known on this phone. Not available: the server has none. */
export async function loadDaySettings(
  uid: string,
): Promise<{ available: boolean; settings: DaySettings; error: boolean }> {
  const { data, error } = await backend
    .from('day_settings')
    .select('hidden_kinds, suggestions, support_card')
    .eq('user_id', uid)
    .maybeSingle()
  if (isMissing(error)) return { available: false, settings: DEFAULT_DAY_SETTINGS, error: false }
  if (error) return { available: true, settings: (await keptDaySettings(uid)) ?? DEFAULT_DAY_SETTINGS, error: true }
  const settings = overDefaults(data)
  keep(uid, settings)
  return { available: true, settings, error: false }
}

/** For whoever shows a day. Rejects while nobody knows what is hidden: a new phone that can't reach the server. */
export async function knownDaySettings(uid: string): Promise<DaySettings> {
  const { settings, error } = await loadDaySettings(uid)
  if (error && !(await keptDaySettings(uid))) throw new Error("The day's settings were not read")
  return settings
}

export async function saveDaySettings(uid: string, settings: DaySettings): Promise<boolean> {
  const { error } = await backend
    .from('day_settings')
    .upsert({ user_id: uid, ...settings, updated_at: new Date().toISOString() }, { onConflict: 'user_id' })
  if (error) return false
  keep(uid, settings)
  return true
}
