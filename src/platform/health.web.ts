import { showDialog } from './dialog'
import type { HealthClient, HealthRecord, HealthSpan, HealthType } from './health'
import { store } from './store'

export type { HealthClient, HealthRecord, HealthSpan, HealthType } from './health'

/**
 * The browser's twin of the phone's health records: they stand in the key-value store, as a phone's would read, each with
 * the app that wrote it. Without any the browser is a phone that has no such thing.
 */
export const HEALTH_RECORDS = 'wendlow.browser.health'
const GRANTED = 'wendlow.browser.health.granted'
const REFUSED = 'wendlow.browser.health.refused'

export const BACKGROUND = 'BackgroundAccessPermission'

const TYPES: HealthType[] = [
  'Steps',
  'SleepSession',
  'HeartRate',
  'RestingHeartRate',
  'Weight',
  'ExerciseSession',
  'Distance',
]

type Kept = Partial<Record<HealthType, HealthRecord[]>>

async function read<T>(key: string): Promise<T | null> {
  const text = await store.get(key).catch(() => null)
  return text ? (JSON.parse(text) as T) : null
}

const timeOf = (record: HealthRecord, end = false) =>
  Date.parse(String(record.time ?? (end ? record.endTime : record.startTime)))

async function within(type: HealthType, { start, end }: HealthSpan): Promise<HealthRecord[]> {
  if (!(await granted()).includes(type)) throw new Error(`Not allowed to read ${type}`)
  const records = (await read<Kept>(HEALTH_RECORDS))?.[type] ?? []
  return records.filter((record) => timeOf(record) >= start.getTime() && timeOf(record) < end.getTime())
}

const granted = async () => (await read<string[]>(GRANTED)) ?? []

const appOf = (record: HealthRecord) => (record.metadata as { dataOrigin?: string } | undefined)?.dataOrigin ?? 'phone'

/** Phone and watch count the same steps: the one that counted most is believed. */
function largest(records: HealthRecord[], read: (record: HealthRecord) => number) {
  const sums = new Map<string, number>()
  for (const record of records) sums.set(appOf(record), (sums.get(appOf(record)) ?? 0) + read(record))
  return { total: Math.max(0, ...sums.values()), dataOrigins: [...sums.keys()] }
}

const client: HealthClient = {
  granted,

  async request(names) {
    const [had, refused] = [await granted(), Number(await store.get(REFUSED)) || 0]
    // As on a phone, nobody is asked a third time.
    if (refused >= 2 || names.every((name) => had.includes(name))) return
    const allowed = await new Promise<string[]>((resolve) =>
      showDialog({
        title: 'Allow Wendlow to read your health records?',
        buttons: [
          { text: "Don't allow", style: 'cancel', onPress: () => resolve([]) },
          { text: 'Only steps and sleep', onPress: () => resolve(['Steps', 'SleepSession']) },
          { text: 'Allow all', onPress: () => resolve(names) },
        ],
      }),
    )
    if (allowed.length === 0) return store.set(REFUSED, String(refused + 1))
    await store.set(GRANTED, JSON.stringify([...new Set([...had, ...allowed])]))
  },

  async read(type, span, { size, token = '0' }) {
    const [records, from] = [await within(type, span), Number(token)]
    const next = from + size
    return { records: records.slice(from, next), pageToken: next < records.length ? String(next) : undefined }
  },

  async total(type, span): Promise<HealthRecord> {
    const records = await within(type, span)
    if (type === 'Steps') {
      const { total, dataOrigins } = largest(records, ({ count }) => Number(count))
      return { COUNT_TOTAL: total, dataOrigins }
    }
    if (type === 'Distance') {
      const metres = (record: HealthRecord) => (record.distance as { inMeters: number }).inMeters
      const { total, dataOrigins } = largest(records, metres)
      return { DISTANCE: { inMeters: total }, dataOrigins }
    }
    const beats = records
      .flatMap((record) => record.samples as { beatsPerMinute: number }[])
      .map(({ beatsPerMinute }) => beatsPerMinute)
    const sum = beats.reduce((all, beat) => all + beat, 0)
    return {
      MEASUREMENTS_COUNT: beats.length,
      BPM_MIN: Math.min(...beats),
      BPM_AVG: sum / beats.length,
      BPM_MAX: Math.max(...beats),
    }
  },
}

export const healthStatus = async (): Promise<number> => ((await store.get(HEALTH_RECORDS)) ? 3 : 1)
export const healthClient = async (): Promise<HealthClient | null> => ((await healthStatus()) === 3 ? client : null)

/** Health Connect's own settings, as far as a browser needs them. Whoever comes back from there comes back to the app. */
export function openHealthSettings() {
  const set = (names: string[]) => async () => {
    await store.set(GRANTED, JSON.stringify(names))
    document.dispatchEvent(new Event('visibilitychange'))
  }
  showDialog({
    title: 'Health Connect',
    message: 'What may Wendlow read?',
    buttons: [
      { text: 'Close', style: 'cancel' },
      { text: 'Nothing', onPress: set([]) },
      { text: 'Everything', onPress: set([...TYPES, BACKGROUND]) },
    ],
  })
}

const KINDS = ['STEPS', 'SLEEP', 'HEART_RATE', 'RESTING_HEART_RATE', 'WEIGHT', 'EXERCISE', 'DISTANCE']

export const declaredPermissions = (): string[] =>
  [...KINDS.map((kind) => `READ_${kind}`), 'READ_HEALTH_DATA_IN_BACKGROUND'].map(
    (kind) => `android.permission.health.${kind}`,
  )
