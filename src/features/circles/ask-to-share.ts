import { type Answer, ask, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Action } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import type { SharedCircle } from './diary-shares'
import { sharingMeans } from './sharing-means'

const count = { count: 'exact', head: true } as const

const counted = (request: PromiseLike<{ count: number | null }>): Promise<Answer<number | null>> =>
  ask(request.then((answer) => ({ ...answer, data: answer.count })) as Response<number | null>)

/** Before a circle may read what somebody keeps private, they hear what that means, and say yes. */
export function askToShare(action: Action, uid: string, { circleId, name }: SharedCircle, onYes: () => void) {
  let means = ''
  const look = async () => {
    const [others, pages] = await Promise.all([
      counted(backend.from('circle_members').select('user_id', count).eq('circle_id', circleId).neq('user_id', uid)),
      counted(backend.from('journal_entries').select('id', count).match({ user_id: uid, is_published: false })),
    ])
    if (others.state === 'ready' && pages.state === 'ready') means = sharingMeans(others.value ?? 0, pages.value ?? 0)
    return others.state === 'ready' ? pages : others
  }
  void action.run(circleId, look, {
    feel: 'none',
    failed: "That didn't load. Try again.",
    open: () => confirmAction(`Share your private entries with ${name}?`, means, 'Share', onYes, false),
  })
}
