import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { noteMissing } from '@/core/data/missing'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'

export type StaffMember = {
  role: string
  rank: number
  /** They have taken the invitation and agreed to the code of conduct. */
  accepted: boolean
  permissions: string[]
  extras: unknown[]
  /** They must still pass the second step of signing in. */
  needsMfa: boolean
  cocVersion: string | null
}

type Told = { [key: string]: unknown } | null

function toStaff(told: Told): StaffMember | null {
  if (typeof told?.role !== 'string' || !told.role) return null
  return {
    role: told.role,
    rank: Number(told.rank) || 0,
    accepted: told.accepted === true,
    permissions: Array.isArray(told.permissions) ? told.permissions.map(String) : [],
    extras: Array.isArray(told.extras) ? told.extras : [],
    needsMfa: told.needs_mfa !== false,
    cocVersion: typeof told.coc_version === 'string' ? told.coc_version : null,
  }
}

/** What the signed-in person is among the staff; null for everybody else. */
export async function loadMyStaff(): Promise<Answer<StaffMember | null>> {
  const answer = await ask(backend.rpc('my_staff'))
  if (answer.state === 'missing') noteMissing('staff roles')
  return answer.state === 'missing'
    ? { state: 'ready', value: null }
    : mapAnswer(answer, (told) => toStaff(told as Told))
}

/**
 * The same for screens: `data` is null until it is known. It follows `users`, so whoever accepts an invitation or passes the
 * second step says `changed('users')`.
 */
export function useStaff(isWanted = true) {
  const uid = useUserId()
  return useLoad(uid && isWanted ? `staff:${uid}` : null, loadMyStaff, ['users'])
}

/** Whether to show what needs a permission. The server checks it again at every request. */
export const can = (staff: StaffMember | null | undefined, permission: string): boolean =>
  !!staff?.accepted && !staff.needsMfa && staff.permissions.includes(permission)
