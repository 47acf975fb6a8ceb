/** The five of a day, in their order. */
export const PRAYERS = ['fajr', 'dhuhr', 'asr', 'maghrib', 'isha'] as const
export type Prayer = (typeof PRAYERS)[number]

/** What can be made up later. Witr has no time and no mark of its own. */
export const QAZA_PRAYERS = [...PRAYERS, 'witr'] as const
export type QazaPrayer = (typeof QAZA_PRAYERS)[number]

export const PRAYER_LABEL: Record<QazaPrayer, string> = {
  fajr: 'Fajr',
  dhuhr: 'Zuhr',
  asr: 'Asr',
  maghrib: 'Maghrib',
  isha: 'Isha',
  witr: 'Witr',
}

/** Who publishes how times are worked out, in the order in which the settings offer them. */
export const METHODS = [
  { key: 'karachi', label: 'Karachi (University of Islamic Sciences)' },
  { key: 'moonsighting', label: 'Moonsighting Committee' },
  { key: 'mwl', label: 'Muslim World League' },
  { key: 'ummalqura', label: 'Umm al-Qura, Makkah' },
  { key: 'dubai', label: 'Dubai' },
  { key: 'kuwait', label: 'Kuwait' },
  { key: 'qatar', label: 'Qatar' },
] as const
export type Method = (typeof METHODS)[number]['key']

export type Offsets = Partial<Record<Prayer, number>>
export const OFFSET_LIMIT = 10
export const QURAN_PAGES_MAX = 99

const isOneOf =
  <T extends string>(all: readonly T[]) =>
  (value: unknown): value is T =>
    (all as readonly unknown[]).includes(value)

export const isPrayer = isOneOf(PRAYERS)
export const isMethod = isOneOf(METHODS.map(({ key }) => key))

export const methodLabel = (key: string): string => METHODS.find((method) => method.key === key)?.label ?? key

export type Rules = { method: Method; hanafiAsr: boolean }

const BY_COUNTRY: Record<string, Rules> = {
  ...Object.fromEntries(['PK', 'IN', 'BD'].map((code) => [code, { method: 'karachi', hanafiAsr: true }])),
  ...Object.fromEntries(['GB', 'IE'].map((code) => [code, { method: 'moonsighting', hanafiAsr: false }])),
  ...Object.fromEntries(['SA', 'BH', 'OM'].map((code) => [code, { method: 'ummalqura', hanafiAsr: false }])),
  AE: { method: 'dubai', hanafiAsr: false },
  KW: { method: 'kuwait', hanafiAsr: false },
  QA: { method: 'qatar', hanafiAsr: false },
}

/** What most mosques of a country keep to. */
export function defaultsFor(country: string | null): Rules {
  const code = (country ?? '').toUpperCase()
  const own = Object.hasOwn(BY_COUNTRY, code) ? BY_COUNTRY[code] : undefined
  return own ?? { method: 'mwl', hanafiAsr: false }
}

/** Whole minutes within the limit; what is 0 or no prayer is left out. */
export function clampOffsets(value: unknown): Offsets {
  const given = (value && typeof value === 'object' ? value : {}) as Record<string, unknown>
  const offsets: Offsets = {}
  for (const prayer of PRAYERS) {
    const minutes = Math.round(Number(given[prayer] ?? 0))
    if (Number.isFinite(minutes) && minutes !== 0) {
      offsets[prayer] = Math.min(OFFSET_LIMIT, Math.max(-OFFSET_LIMIT, minutes))
    }
  }
  return offsets
}

export const clampPages = (value: unknown): number =>
  Math.min(QURAN_PAGES_MAX, Math.max(0, Math.round(Number(value)) || 0))

/** Where times are worked out: a city of the app's list, or coordinates that somebody typed. */
export type Place = {
  key: string | null
  name: string
  country: string | null
  lat: number
  lon: number
  /** Null: the phone's own. */
  tz: string | null
}

export const isPlace = (lat: unknown, lon: unknown): boolean =>
  Number.isFinite(lat) && Number.isFinite(lon) && Math.abs(lat as number) <= 90 && Math.abs(lon as number) <= 180

/** Within a kilometre: nobody needs to store where they live. */
export const roundCoordinate = (degrees: number): number => Math.round(degrees * 100) / 100
