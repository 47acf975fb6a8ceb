import { failed } from '@/core/data/answer'
import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { isId, uuidOf, uuidv4 } from '@/core/ids'
import { textMark } from '@/core/text-mark'
import { type OpenLetter, openLetter } from '../composer/open-letter'
import { knownLook, lastLook } from '../letter-looks'
import { clampFutureDay, presetDay } from './future-days'
import { isSealed, postLetterToSelf, type ToSelf } from './future-store'

type Draft = ToSelf & {
  /** A mark of what was posted last and got no answer. */
  tried?: string
}
export type FutureLetterDraft = OpenLetter<Draft>

/** Letters of this run that were posted: a draft that the phone couldn't remove is none any more. */
const posted = new Set<string>()

/** What was tried on an earlier visit, by the draft's id: nobody could tell yet whether it has arrived. */
const doubted = new Map<string, string>()

/** The page opens soon, whatever the line is like. */
const WAIT_MS = 1500
const soon = <T>(asked: Promise<T>) =>
  Promise.race([asked, new Promise<null>((done) => setTimeout(() => done(null), WAIT_MS))])

const markOf = ({ subject, body, deliverOn }: Partial<ToSelf>) => textMark(JSON.stringify([subject, body, deliverOn]))

/** Posts a letter for its day. Other words than those that may have arrived on an earlier visit are another letter. */
export const postFutureLetter = (letter: FutureLetterDraft, deliverOn: string) => {
  const mark = markOf(letter.letter())
  letter.change({ tried: mark })
  return letter.post(async ({ id, ...draft }) => {
    const before = doubted.get(id)
    const isThere = before !== undefined && before !== mark && (await isSealed(id))
    if (isThere === null) return failed('offline')
    const answer = await postLetterToSelf({ ...draft, deliverOn, id: isThere ? uuidOf(`${id} ${mark}`) : id })
    if (answer.state === 'ready') posted.add(id)
    return answer
  })
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/**
 * Opens the one letter to oneself that is being written, or an empty one: also where its answer got lost, and it is sealed.
 */
export async function openFutureLetter(uid: string, today: string): Promise<FutureLetterDraft> {
  const key = `wendlow:letters:future-draft:v1:${uid}`
  const [found, look] = await Promise.all([readDraft<Partial<Draft>>(key), lastLook()])
  const tried = textOf(found?.tried)
  const isThere = tried !== '' && (await soon(isSealed(textOf(found?.id))))
  const isOver = posted.has(textOf(found?.id)) || (isThere && found !== null && markOf(found) === tried)
  if (isOver) await clearDraft(key)
  const draft = typeof found?.body === 'string' && !isOver ? found : {}
  // What was changed since is another letter.
  const id = isThere ? '' : textOf(draft.id)
  if (isThere === null) doubted.set(id, tried)
  const day = textOf(draft.deliverOn)
  const letter = {
    // Also that of the letter it becomes, so that posting it twice makes one.
    id: isId(id) ? id : uuidv4(),
    subject: textOf(draft.subject),
    body: textOf(draft.body),
    deliverOn: day ? clampFutureDay(day, today) : presetDay('1y', today),
    ...knownLook({ ...look, ...draft }),
    ...(isThere === null && { tried }),
  }
  return openLetter<Draft>(letter, {
    keep: async (newest) => ((await writeDraft(key, { ...newest, updatedAt: Date.now() })) ? 'saved' : 'failed'),
    forget: () => clearDraft(key),
  })
}
