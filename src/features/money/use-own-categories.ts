import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { loadCategories } from './categories-store'

/** A person's own categories, as every screen of money shares them. */
export function useOwnCategories() {
  const uid = useUserId()
  const load = useLoad(
    uid ? `money-categories:${uid}` : null,
    () => loadCategories(uid),
    ['money_categories'],
    'money-categories',
  )
  return { own: load.data?.state === 'ready' ? load.data.value : [], load }
}
