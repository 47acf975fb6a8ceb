import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { deleteOne } from '@/core/data/writes'
import { uuidOf } from '@/core/ids'
import { textMark } from '@/core/text-mark'
import type { LetterDraft } from './letter-drafts'
import { hasWordsOf, isSameLetter } from './letter-rules'

/** More letters than anybody writes into one draft while its answers get lost. */
const MOST = 8

/** Under which id the letter goes that follows another one in the same draft. */
export const nextId = (id: string): string => uuidOf(`${id} next`)

/** The ids of all letters that a draft may have become, the latest last. */
function idsOf(id: string): string[] {
  const ids = [id]
  while (ids.length < MOST) ids.push(nextId(ids.at(-1) as string))
  return ids
}

type Sent = Pick<LetterDraft, 'id' | 'toId' | 'viaLink' | 'subject' | 'body' | 'takenBack' | 'takenWords' | 'isNew'>
type Stored = { recipient_id: string | null; share_token: string | null; subject: string | null; body: string }

const isTo = (stored: Stored, { toId, viaLink }: Sent) =>
  viaLink ? stored.share_token !== null : stored.recipient_id === toId && stored.share_token === null

/** Whether a letter goes to whom a draft goes, and says the same. */
export const isStored = (stored: Stored, draft: Sent): boolean =>
  isTo(stored, draft) && stored.body === draft.body.trim() && (stored.subject ?? '') === draft.subject.trim()

const lettersUnder = (ids: string[]) =>
  ask(backend.from('letters').select('id, recipient_id, share_token, subject, body').in('id', ids))

/** By a draft's id, whether this run has sent it. One that it hasn't, and that is no letter, needs no second look. */
const wasSent = new Map<string, boolean>()

/**
 * Those drafts whose letter is on its way, or there, as they stand: its answer got lost. Whoever finds them among the drafts
 * would send them to somebody else, and take them from the first one.
 */
export async function postedOf(drafts: LetterDraft[]): Promise<LetterDraft[]> {
  const asked = drafts.filter(({ id }) => wasSent.get(id) !== false)
  if (asked.length === 0) return []
  const first = await lettersUnder(asked.map(({ id }) => id))
  if (first.state !== 'ready') return []
  const isThere = ({ id }: LetterDraft) => first.value.some((letter) => letter.id === id)
  for (const draft of asked) if (!isThere(draft) && !wasSent.has(draft.id)) wasSent.set(draft.id, false)

  const isOver = (draft: LetterDraft, letters: (Stored & { id: string })[]) =>
    letters.some((letter) => letter.id !== draft.takenBack && isStored(letter, draft))
  const posted = await Promise.all(
    asked.filter(isThere).map(async (draft) => {
      if (
        isOver(
          draft,
          first.value.filter(({ id }) => id === draft.id),
        )
      )
        return [draft]
      const later = await lettersUnder(idsOf(draft.id))
      return later.state === 'ready' && isOver(draft, later.value) ? [draft] : []
    }),
  )
  return posted.flat()
}

/**
 * Under which id a draft goes out. It may be on its way already, where an answer got lost or taking it back never reached the
 * server: then its words go over those, also to somebody else, or the wrong person would read them. Other words to somebody
 * else are another letter, and both arrive.
 */
export async function idFor(draft: Sent): Promise<Answer<string>> {
  const { id, takenBack, takenWords, isNew } = draft
  wasSent.set(id, true)
  const as = (value: string): Answer<string> => ({ state: 'ready', value })
  if (isNew) return as(id)
  const ids = [...(takenBack ? [takenBack] : []), ...idsOf(id)]
  const found = await lettersUnder(ids)
  if (found.state !== 'ready') return found
  const before = ids.map((one) => found.value.find((letter) => letter.id === one)).findLast(Boolean)
  if (!before) return as(id)
  // Whom a link is for, nobody knows but its writer.
  const isSame = (!draft.viaLink && isTo(before, draft)) || isSameLetter(before.body, draft.body)
  if (before.id !== takenBack) return as(isSame ? before.id : nextId(before.id))
  if (!isSame) return as(id)
  // Another phone has posted it anew since, with words that would be lost.
  const isNewer = takenWords !== undefined && takenWords !== textMark(before.body)
  if (isNewer && !hasWordsOf(draft.body, before.body)) return as(id)
  // A letter of its own, also with the same words: what takes the one before back may reach the server at any moment still.
  const gone = await deleteOne('letters', takenBack)
  if (gone.state === 'ready') return as(id)
  // Without words of the server it has landed, and stays.
  if (gone.state === 'failed' && (gone.why === 'offline' || gone.message)) return gone
  return as(isStored(before, draft) ? before.id : id)
}

/** Whether a draft keeps all that a letter says: the one that it was taken back into, or that it may have become. */
export const isCopyOf = (draft: LetterDraft, id: string, body?: string): boolean =>
  (draft.takenBack === id || idsOf(draft.id).includes(id)) && (body === undefined || hasWordsOf(draft.body, body))
