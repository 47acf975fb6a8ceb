import type { TableName } from '@/core/data/changed'
import type { OwnWords } from '@/core/data/failure-words'
import { useDraft } from '@/core/data/use-draft'
import { useTermsGate } from '@/features/safety/terms-gate'
import { useAction } from '@/ui/screen-kit'
import { told } from '../told'
import { sendNewest, type Tried, type Way } from './send-newest'
import { useArrival } from './use-arrival'

type Options<T, Row> = Way<T, Row> & {
  uid: string
  table: TableName
  /** Names the draft on the phone, and holds the person's id. */
  key: string
  initial: T
  /** Where the server gives no word of its own for it. */
  failed: OwnWords
}

type Next<Row> = {
  /** What belongs to the write wherever the person is by now; given what the server stored. */
  after?: (row: Row) => unknown
  /** As in `useAction`. */
  open?: () => unknown
  leave?: () => unknown
}

/**
 * Writes to others: a post, a thought, a reply. The words stay on the phone until they are posted, the guidelines come
 * first, and however often one presses, one row stands there. The screen draws `termsSheet`.
 *
 *   const composer = useComposer({ uid, table: 'community_replies', key: `wendlow:community:reply:${uid}:${post.id}`, initial: { body: '', anon: false },
 *     send: (id, words) => addReply(id, { uid, post, parent, ...words }), withdraw: deleteCommunityReply, failed: … })
 */
export function useComposer<T extends object, Row>({ uid, table, key, initial, failed, ...way }: Options<T, Row>) {
  const draft = useDraft<T & Tried>(key, initial)
  const action = useAction()
  const gate = useTermsGate(uid)
  useArrival<T>(table, draft, draft.value, draft.ready && action.busy === null && !action.error)

  const send = ({ after, ...next }: Next<Row> = {}) => {
    let done: { row: Row; sent: T & Tried } | null = null
    const write = async () => {
      const gated = { ...way, send: (id: string, words: T) => gate.send(() => way.send(id, words)) }
      const { answer, sent } = await sendNewest<T, Row>(draft, draft.value, gated)
      if (answer.state === 'ready') done = { row: answer.value, sent }
      return told(Promise.resolve(answer), failed)
    }
    return action.run('send', write, {
      ...next,
      after: async () => {
        if (!done) return
        await draft.drop(done.sent)
        await after?.(done.row)
      },
    })
  }

  return {
    words: draft.value as T,
    /** The phone has looked for words typed earlier. */
    ready: draft.ready,
    change: (part: Partial<T>) => {
      action.say(null)
      draft.change(part as Partial<T & Tried>)
    },
    send,
    sending: action.busy !== null,
    error: action.error,
    termsSheet: gate.termsSheet,
  }
}
