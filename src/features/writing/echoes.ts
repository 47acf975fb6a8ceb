import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Echo } from '@/core/joins'
import { isWritingKind, KINDS } from './writing-rules'

const MOST = 40

/** Pieces of these days, for Today. What is sealed or was written on a hard day never comes back on its own. */
export async function piecesOf(uid: string, days: string[]): Promise<Echo[]> {
  const answer = await ask(
    backend
      .from('writing_pieces')
      .select('id, kind, title, local_date')
      .eq('user_id', uid)
      .in('local_date', days)
      .match({ sealed: false, unsent: false, hard_day: false })
      .order('created_at')
      .limit(MOST),
  )
  if (answer.state === 'failed') throw new Error(answer.message)
  return (answer.state === 'ready' ? answer.value : []).map(({ id, kind, title, local_date }) => ({
    kind: 'writing',
    id,
    date: local_date,
    emoji: '🖋️',
    text: `You wrote ${title?.trim() || (isWritingKind(kind) ? KINDS[kind].phrase : 'a new piece')}`,
    href: `/write?id=${encodeURIComponent(id)}`,
  }))
}
