import { type Answer, ask, mapAnswer, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { UNSEEN } from '@/core/data/changed'
import { useLoad } from '@/core/data/use-load'
import { confirmAction } from '@/ui/states'
import type { SharedCircle } from './diary-shares'
import { sharingMeans } from './sharing-means'

type Counts = { members: Record<string, number>; pages: number }

async function countAll(uid: string, circleIds: string[]): Promise<Answer<Counts>> {
  const entries = backend
    .from('journal_entries')
    .select('id', { count: 'exact', head: true })
    .match({ user_id: uid, is_published: false })
    .setHeader(UNSEEN, '1')
    .then((answer) => ({ ...answer, data: answer.count ?? 0 })) as Response<number>
  const [circles, pages] = await Promise.all([
    ask(backend.from('circles').select('id, members:circle_members(count)').in('id', circleIds)),
    ask(entries),
  ])
  if (circles.state !== 'ready') return circles
  const members = Object.fromEntries(circles.value.map((circle) => [circle.id, circle.members[0]?.count ?? 0]))
  return mapAnswer(pages, (value) => ({ members, pages: value }))
}

/**
 * Before a circle may read what somebody keeps private, they hear what that means, and say yes. `circleIds` are those that
 * can't read it now: how many people and pages it is about is counted beforehand, so that the question comes with the press.
 */
export function useAskToShare(uid: string, circleIds: string[]) {
  const { data } = useLoad(uid && circleIds.length > 0 ? `sharing-means:${uid}:${circleIds}` : null, () =>
    countAll(uid, circleIds),
  )
  const counts = data?.state === 'ready' ? data.value : null
  return ({ circleId, name }: SharedCircle, onYes: () => void) => {
    const members = counts?.members[circleId]
    const means = counts && members ? sharingMeans(members - 1, counts.pages) : sharingMeans(null, null)
    confirmAction(`Share your private entries with ${name}?`, means, 'Share', onYes, false)
  }
}
