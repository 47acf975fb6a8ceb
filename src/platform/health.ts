import Constants from 'expo-constants'
import {
  aggregateRecord,
  getGrantedPermissions,
  getSdkStatus,
  initialize,
  openHealthConnectSettings,
  type Permission,
  readRecords,
  requestPermission,
} from 'react-native-health-connect'

/** The phone's health records, Health Connect. The app only ever reads them. */
export type HealthType =
  'Steps' | 'SleepSession' | 'HeartRate' | 'RestingHeartRate' | 'Weight' | 'ExerciseSession' | 'Distance'

/** Reading while the app is closed is a permission of its own. */
export const BACKGROUND = 'BackgroundAccessPermission'

export type HealthSpan = { start: Date; end: Date }
export type HealthRecord = Record<string, unknown>

export type HealthClient = {
  /** The names of what may be read, `BACKGROUND` among them. */
  granted: () => Promise<string[]>
  /** Shows the system's permission screen. */
  request: (names: (HealthType | typeof BACKGROUND)[]) => Promise<void>
  read: (
    type: HealthType,
    span: HealthSpan,
    page: { size: number; token?: string },
  ) => Promise<{ records: HealthRecord[]; pageToken?: string }>
  /** The span's totals, under the names that Health Connect gives them. */
  total: (type: 'Steps' | 'HeartRate' | 'Distance', span: HealthSpan) => Promise<HealthRecord>
}

/** 3: there; 2: its provider needs an update; else not. */
export const healthStatus = (): Promise<number> => getSdkStatus()

const between = ({ start, end }: HealthSpan) =>
  ({ operator: 'between', startTime: start.toISOString(), endTime: end.toISOString() }) as const

const client: HealthClient = {
  async granted() {
    const permissions = await getGrantedPermissions()
    return permissions.filter(({ accessType }) => accessType === 'read').map(({ recordType }) => recordType)
  },
  async request(names) {
    await requestPermission(names.map((recordType) => ({ accessType: 'read', recordType }) as Permission))
  },
  async read(type, span, { size, token }) {
    const answer = await readRecords(type, { timeRangeFilter: between(span), pageSize: size, pageToken: token })
    return { records: answer.records as unknown as HealthRecord[], pageToken: answer.pageToken }
  },
  async total(recordType, span) {
    return (await aggregateRecord({ recordType, timeRangeFilter: between(span) })) as unknown as HealthRecord
  },
}

/** Null where there is none to be had. May reject. */
export const healthClient = async (): Promise<HealthClient | null> => ((await initialize()) ? client : null)

export const openHealthSettings = () => openHealthConnectSettings()

/** The Android permissions that this build declares. */
export const declaredPermissions = (): string[] => Constants.expoConfig?.android?.permissions ?? []
