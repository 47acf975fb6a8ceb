import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { type PairFacts, pairFacts } from '../checkin-rules'
import { loadCheckinsOn } from '../checkins-store'

/** How the skin felt on two days, and what was begun and finished between them. */
export async function loadPairFacts(uid: string, dayA: string, dayB: string): Promise<Answer<PairFacts>> {
  const [checkins, products] = await Promise.all([
    loadCheckinsOn(uid, [dayA, dayB]),
    ask(
      backend
        .from('skin_products')
        .select('name, opened_on, archived_at, to_try')
        .eq('user_id', uid)
        .eq('to_try', false),
    ),
  ])
  if (checkins.state !== 'ready') return checkins
  if (products.state !== 'ready') return products
  const used = products.value.map(({ name, opened_on, archived_at, to_try }) => {
    return { name, openedOn: opened_on, archivedAt: archived_at, toTry: to_try }
  })
  return { state: 'ready', value: pairFacts(dayA, dayB, checkins.value, used) }
}
