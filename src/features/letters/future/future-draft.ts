import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { isId, uuidv4 } from '@/core/ids'
import { textMark } from '@/core/text-mark'
import { type OpenLetter, openLetter } from '../composer/open-letter'
import { knownLook, lastLook } from '../letter-looks'
import { hasWordsOf } from '../letter-rules'
import { clampFutureDay, presetDay } from './future-days'
import { isSealed, postLetterToSelf, type ToSelf } from './future-store'

type Draft = ToSelf & {
  /** A mark of what was posted last and got no answer, and its text. */
  tried?: string
  said?: string
  /** Other words were posted before those, without an answer either: the letter may hold the first ones. */
  corrects?: boolean
  /** All that was on an earlier visit. */
  isAgain?: boolean
}
export type FutureLetterDraft = OpenLetter<Draft>

/** Letters of this run that were posted: a draft that the phone couldn't remove is none any more. */
const posted = new Set<string>()

/** The page opens soon, whatever the line is like. */
const WAIT_MS = 1500
const soon = <T>(asked: Promise<T>) =>
  Promise.race([asked, new Promise<null>((done) => setTimeout(() => done(null), WAIT_MS))])

const markOf = ({ subject, body, deliverOn }: Partial<ToSelf>) => textMark(JSON.stringify([subject, body, deliverOn]))

/**
 * Posts a letter for its day. One that may have arrived on an earlier visit is written on; what doesn't say all of it any more
 * is another letter, and both come.
 */
export const postFutureLetter = (letter: FutureLetterDraft, deliverOn: string) => {
  const draft = letter.letter()
  const { tried, said, corrects, isAgain } = draft
  const mark = markOf(draft)
  const isOther = tried !== undefined && tried !== mark
  const isNext = isOther && isAgain && (said === undefined || !hasWordsOf(draft.body, said))
  letter.change({
    id: isNext ? uuidv4() : draft.id,
    tried: mark,
    said: draft.body,
    corrects: !isNext && (corrects || isOther),
    isAgain: false,
  })
  return letter.post(async (sent) => {
    const answer = await postLetterToSelf({ ...sent, deliverOn })
    if (answer.state === 'ready') posted.add(sent.id)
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
  const known = textOf(found?.id)
  const isSent = found !== null && markOf(found) === found.tried && !found.corrects
  const isOver = posted.has(known) || (isSent && (await soon(isSealed(known))))
  if (isOver) await clearDraft(key)
  const draft = typeof found?.body === 'string' && !isOver ? found : {}
  const day = textOf(draft.deliverOn)
  const letter = {
    // Also that of the letter it becomes, so that posting it twice makes one.
    id: isId(textOf(draft.id)) ? textOf(draft.id) : uuidv4(),
    subject: textOf(draft.subject),
    body: textOf(draft.body),
    deliverOn: day ? clampFutureDay(day, today) : presetDay('1y', today),
    ...knownLook({ ...look, ...draft }),
    ...(draft.tried && { tried: draft.tried, said: draft.said, corrects: draft.corrects, isAgain: true }),
  }
  return openLetter<Draft>(letter, {
    keep: async (newest) => ((await writeDraft(key, { ...newest, updatedAt: Date.now() })) ? 'saved' : 'failed'),
    forget: () => clearDraft(key),
  })
}
