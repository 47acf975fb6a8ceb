import { sealMoment } from '@/ui/motion-kit'
import { derivePact, type Pact, sealBetween } from '../pact'
import { loadPacts } from '../pacts-store'

/** Shows the seal to which a tick or a freeze has brought a pact: each once on this phone. */
export async function celebrate(before: Pact, after: Pact, uid: string, today: string): Promise<void> {
  let seal = sealBetween(before, after)
  // Close to one it is worth asking whether the partner has been in since the pact was loaded.
  if (!seal && sealBetween(before, { ...after, sureRun: before.run + 2 })) {
    const answer = await loadPacts(uid, today)
    const now = answer.state === 'ready' && answer.value.pacts.find(({ id }) => id === before.id)
    if (now) seal = sealBetween(before, derivePact(now, uid, today))
  }
  if (!seal) return
  const { n, title, sub } = seal
  await sealMoment.show({ id: `pact:${before.id}:${n}`, value: n, unit: 'days', title, sub })
}
