import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { isId, uuidv4 } from '@/core/ids'
import { type OpenLetter, openLetter } from '../composer/open-letter'
import { knownLook, lastLook } from '../letter-looks'
import { clampFutureDay, presetDay } from './future-days'
import type { ToSelf } from './future-store'

export type FutureLetterDraft = OpenLetter<ToSelf>

/** Letters of this run that were posted: a draft that the phone couldn't remove is none any more. */
const posted = new Set<string>()
export const rememberPosted = (id: string) => void posted.add(id)

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** Opens the one letter to oneself that is being written, or an empty one. */
export async function openFutureLetter(uid: string, today: string): Promise<FutureLetterDraft> {
  const key = `wendlow:letters:future-draft:v1:${uid}`
  const [found, look] = await Promise.all([readDraft<Partial<ToSelf>>(key), lastLook()])
  const isDraft = typeof found?.body === 'string' && !posted.has(textOf(found.id))
  const draft = isDraft ? found : {}
  const id = textOf(draft.id)
  const day = textOf(draft.deliverOn)
  const letter = {
    // Also that of the letter it becomes, so that posting it twice makes one.
    id: isId(id) ? id : uuidv4(),
    subject: textOf(draft.subject),
    body: textOf(draft.body),
    deliverOn: day ? clampFutureDay(day, today) : presetDay('1y', today),
    ...knownLook({ ...look, ...draft }),
  }
  return openLetter(letter, {
    keep: async (newest) => ((await writeDraft(key, { ...newest, updatedAt: Date.now() })) ? 'saved' : 'failed'),
    forget: () => clearDraft(key),
  })
}
