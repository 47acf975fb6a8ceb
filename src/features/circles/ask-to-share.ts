import { type Answer, ask, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { grouped } from '@/core/numbers'
import type { Action } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import type { SharedCircle } from './diary-shares'

const count = { count: 'exact', head: true } as const

const counted = (request: PromiseLike<{ count: number | null }>): Promise<Answer<number | null>> =>
  ask(request.then((answer) => ({ ...answer, data: answer.count })) as Response<number | null>)

/** What it means that a circle may read what somebody keeps private: to how many others, and how many pages. */
export function sharingMeans(others: number, pages: number): string {
  const who = others === 0 ? 'Whoever joins this circle' : others === 1 ? '1 other person' : `${others} other people`
  const all = pages === 1 ? 'the entry you keep private' : `all ${grouped(pages)} entries you keep private, however old`
  const what = pages === 0 ? 'every entry you keep private from now on' : `${all}, and those still to come`
  return `${who} can then read ${what}.${others === 0 ? '' : ' So can anyone who joins later.'}`
}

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
