import type { Answer } from '@/core/data/answer'
import type { TableName } from '@/core/data/changed'
import type { OwnWords } from '@/core/data/failure-words'
import { isBehind } from '@/core/data/pages'
import { onTakenBack } from '@/core/data/unanswered'
import { useDraft } from '@/core/data/use-draft'
import { useTermsGate } from '@/features/safety/terms-gate'
import { toast } from '@/ui/motion/toast'
import { useAction } from '@/ui/screen-kit'
import { told } from '../told'
import { lostWords, quoted } from './taken-back'

type Options<T, Row> = {
  uid: string
  table: TableName
  /** Names the draft on the phone, and holds the person's id. */
  key: string
  initial: T
  /** Sends the words with `addOnce`, which withdraws what it can't correct. */
  send: (id: string, words: T) => Promise<Answer<Row>>
  /** Where the server gives no word of its own for it. */
  failed: OwnWords
  /** What was sent is seen beside it: it is emptied as soon as the list brings the words. */
  standsByList?: boolean
  /** Why an earlier try, whose answer got lost, doesn't stay beside these words. */
  takenBack?: string
  /** What holds for the next words as well, such as who reads them. */
  goesOn?: (sent: T) => Partial<T>
}

const READ_MS = 6000
const SENT = "It's sent. You'll see it as soon as the page has loaded again."

/** Whom one answers may be chosen while the last words are on their way: it is for the next ones. Those that come back keep theirs. */
const chosenSince = new Map<string, object>()

type Next<Row> = {
  /** What belongs to the write wherever the person is by now; given what the server stored, as soon as it has. */
  after?: (row: Row) => unknown
  /** As in `useAction`. */
  leave?: () => unknown
}

/**
 * Writes to others: a post, a thought, a reply. The words stay on the phone until they are posted, and in their field until the
 * page shows them. The guidelines come first, and however often one presses, one row stands there. The screen draws `termsSheet`.
 *
 *   const composer = useComposer({ uid, table: 'community_replies', key: `wendlow:community:reply:${uid}:${post.id}`, initial: { body: '', anon: false },
 *     send: (id, words) => addReply(id, { uid, post, parent, ...words }), failed: … })
 */
export function useComposer<T extends object, Row>(options: Options<T, Row>) {
  const { uid, table, key, initial, failed, standsByList } = options
  const action = useAction({ form: key })
  const goesOn = (sent: T): Partial<T> => options.goesOn?.(sent) ?? {}
  /** They may have been sent before the app was closed. */
  const arrived = ({ words }: { words: T }, change: (part: Partial<T>) => unknown) => {
    action.say(null)
    change(goesOn(words))
  }
  const draft = useDraft(key, initial, table, standsByList ? arrived : null, true)
  const gate = useTermsGate(uid)

  const send = ({ after, leave }: Next<Row> = {}) => {
    const write = async () => {
      const sent: T[] = []
      const gone: string[] = []
      const stop = onTakenBack((place, before, now) => {
        const said = place === table && lostWords(before, now)
        if (said) gone.push(said)
      })
      const answer = await draft.save(async (words, id) => {
        sent.push(words)
        const stored = await gate.send(() => options.send(id, words))
        if (stored.state === 'ready') after?.(stored.value)
        return stored
      })
      stop()
      const why = options.takenBack ?? `so that nobody finds ${gone.length > 1 ? 'them' : 'it'} with your name`
      if (gone.length > 0) toast.show({ text: `${quoted(gone)} taken back, ${why}.`, ms: READ_MS })
      if (answer.state === 'ready') {
        for (const words of sent) draft.change(goesOn(words))
        draft.change((chosenSince.get(key) ?? {}) as Partial<T>)
      }
      chosenSince.delete(key)
      return told(Promise.resolve(answer), failed)
    }
    const close = () => {
      // Whoever can't see their words would write them again.
      if (standsByList && isBehind(table)) toast.show({ text: SENT })
    }
    return action.run('send', write, { close, leave })
  }

  return {
    words: draft.value,
    /** The phone has looked for words typed earlier. */
    ready: draft.ready,
    change: (part: Partial<T>) => {
      action.say(null)
      if (!draft.saving) return draft.change(part)
      // A keyboard may tell the words once more as its field is shut.
      const fields = (Object.keys(part) as (keyof T)[]).filter((field) => part[field] !== draft.value[field])
      const next = Object.fromEntries(fields.map((field) => [field, part[field]]))
      chosenSince.set(key, { ...chosenSince.get(key), ...next })
    },
    send,
    sending: action.busy !== null,
    error: action.error,
    /** For the `Composer` that it stands in. */
    input: { editable: !draft.saving },
    termsSheet: gate.termsSheet,
  }
}
