import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { loadMyShares } from '@/features/circles/diary-shares'

const FOLLOWS = ['circle_diary_shares', 'circles', 'circle_members', 'users'] as const

/** Names of the circles that read the pages which the person keeps private. Null: nobody can tell yet. */
export function useReaders(asked: boolean): string[] | null {
  const uid = useUserId()
  const load = useLoad(asked && uid ? `diary-readers:${uid}` : null, () => loadReaders(uid), FOLLOWS, 'diary-readers')
  // What was true on an earlier visit may not be any more: nobody should rely on it.
  return (!load.failed && load.data) || null
}

async function loadReaders(uid: string): Promise<string[]> {
  const shares = await loadMyShares(uid)
  if (!shares) throw new Error('The shares were not read')
  if (shares !== 'missing') return shares.map(({ name }) => name)
  // One switch for all circles together.
  const own = await ask(backend.from('users').select('share_private_with_circles').eq('id', uid).single())
  if (own.state !== 'ready') throw new Error('The switch was not read')
  return own.value.share_private_with_circles ? ['Your circles'] : []
}
