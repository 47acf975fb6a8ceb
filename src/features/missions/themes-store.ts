import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { type Failure, isMissing as isMissingHere, noteOnce } from '@/core/data/missing'
import { monthOf, timeZone } from '@/core/days'
import { store } from '@/platform/store'
import { type DefRow, isFresh, type MonthlyTheme, type ThemeRow, toTheme } from './mission-rules'

/** Some months are about something else in some countries. */
export type MissionRegion = 'all' | 'pk' | 'uk'

type Kept = { at: number; theme: ThemeRow | null; defs: DefRow[] }
/** Missing: the server has no missions, and they hide. */
export type Month =
  { state: 'ready'; theme: ThemeRow | null; defs: DefRow[] } | { state: 'missing' } | { state: 'failed' }

const REGION = 'wendlow:themes:region'
const MISSIONS = 'wendlow:themes:missions'
const NOTE = 'wendlow:themes:note'
const REGIONS: Record<string, MissionRegion> = { 'Asia/Karachi': 'pk', 'Europe/London': 'uk' }

export const regionFromZone = (zone: string): MissionRegion => REGIONS[zone] ?? 'all'

export async function loadRegion(): Promise<MissionRegion> {
  const stored = await store.get(REGION).catch(() => null)
  return stored === 'all' || stored === 'pk' || stored === 'uk' ? stored : regionFromZone(timeZone())
}

const isOn = async (key: string) => (await store.get(key).catch(() => null)) !== 'false'

/** Missions are offered, and the month has its note on Today, unless the phone says otherwise. */
export const monthlyMissionsOn = () => isOn(MISSIONS)
export const monthNoteOn = () => isOn(NOTE)

export function isMissing(error: Failure): boolean {
  const missing = isMissingHere(error)
  if (missing)
    noteOnce('missions', '[growth] monthly themes and missions are not in the database yet, they stay hidden')
  return missing
}

async function readKept(key: string): Promise<Kept | null> {
  try {
    const kept = JSON.parse((await store.get(key)) ?? 'null')
    return typeof kept?.at === 'number' && Array.isArray(kept.defs) ? kept : null
  } catch {
    return null
  }
}

/** A month's theme and missions. The phone keeps them for a day, and longer while there is no connection. */
export async function loadMonth(day: string): Promise<Month> {
  const month = `${monthOf(day)}-01`
  const region = await loadRegion()
  const key = `wendlow:themes:cache:${month}:${region}`
  const kept = await readKept(key)
  if (kept && isFresh(kept.at, Date.now())) return { state: 'ready', theme: kept.theme, defs: kept.defs }

  const themes = await ask(
    backend
      .from('monthly_themes')
      .select(
        `id, month, region, slug, title, accent_light, accent_dark, art_key, prompts, gentle,
         mission_defs(id, slug, sort, title, body, kind, target, unit, days, tag)`,
      )
      .eq('month', month)
      .in('region', [...new Set([region, 'all'])])
      .lte('published_at', new Date().toISOString())
      .order('sort', { referencedTable: 'mission_defs' })
      .order('slug', { referencedTable: 'mission_defs' }),
    isMissing,
  )
  if (themes.state === 'missing') return { state: 'missing' }
  if (themes.state === 'failed') {
    return kept ? { state: 'ready', theme: kept.theme, defs: kept.defs } : { state: 'failed' }
  }
  const found = themes.value.find((row) => row.region === region) ?? themes.value[0]
  const { mission_defs: defs = [], ...theme } = found ?? {}
  const read = { theme: found ? (theme as ThemeRow) : null, defs }
  await store.set(key, JSON.stringify({ at: Date.now(), ...read } satisfies Kept)).catch(() => {})
  return { state: 'ready', ...read }
}

export async function loadThemeForToday(day: string): Promise<MonthlyTheme | null> {
  const month = await loadMonth(day)
  return month.state === 'ready' && month.theme ? toTheme(month.theme) : null
}
