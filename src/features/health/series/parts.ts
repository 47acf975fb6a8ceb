import {
  type DiaryDay,
  type HealthGoals,
  loadDiary,
  loadGoals,
  loadSessions,
  loadStored,
  type SessionRow,
  type StoredDay,
} from '../metrics-store'
import { orLast, type Part } from './last-reads'

// The reads of the health loaders, each with what it answered last in the place of a failure. `days` tells apart ranges
// of different lengths.

type Range = { uid: string; from: string; to: string; days: number }

export async function storedPart({ uid, from, to, days }: Range): Promise<Part<Map<string, StoredDay>>> {
  const { days: value, ok } = await loadStored(uid, from, to)
  return orLast(`stored:${uid}:${days}`, { value, ok })
}

export async function sessionsPart({ uid, from, to, days }: Range): Promise<Part<SessionRow[]>> {
  const { rows: value, ok } = await loadSessions(uid, from, to)
  return orLast(`sessions:${uid}:${days}`, { value, ok })
}

export async function diaryPart({ uid, from, to, days }: Range): Promise<Part<Map<string, DiaryDay>>> {
  const value = await loadDiary(uid, from, to).catch(() => null)
  return orLast(`diary:${uid}:${days}`, { value, ok: value !== null })
}

/** The goals as they were last read. Null: never, so nothing may be measured against them. */
export async function goalsPart(uid: string): Promise<Part<HealthGoals>> {
  const value = await loadGoals(uid)
  return orLast(`goals:${uid}`, { value, ok: !value.failed })
}
