import { backend } from '@/core/data/backend'
import type { habitRows } from './onboarding-rules'

export async function addFirstHabits(rows: ReturnType<typeof habitRows>): Promise<boolean> {
  try {
    return !(await backend.from('habits').insert(rows)).error
  } catch {
    return false
  }
}
