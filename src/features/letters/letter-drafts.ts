import { oneAtATime } from '@/core/data/one-at-a-time'
import { setAside } from '@/core/data/set-aside'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import type { LetterLook } from './letter-looks'

/** A letter that isn't posted yet. It lies on this phone alone. */
export type LetterDraft = LetterLook & {
  /** Also that of the letter it becomes, so that posting it twice makes one. */
  id: string
  toId: string | null
  toName: string | null
  viaLink: boolean
  subject: string
  body: string
  inReplyTo: string | null
  /** The letter that is being taken back for it: until the server has said so, it may travel still. */
  takenBack?: string
  /** A mark of what that one said then. */
  takenWords?: string
  /** Said while it is posted for the first time: nothing of it can be on its way. */
  isNew?: boolean
  updatedAt: number
}

/** Only a new draft can find the list full: one that is in it is always kept. */
const MOST = 40
export const DRAFTS_FULL_LINE = `You have ${MOST} drafts. Post or delete one to keep this.`

const keyOf = (uid: string) => `wendlow:letters:drafts:v1:${uid}`
const queue = oneAtATime()

export const draftHasWords = ({ subject, body }: Pick<LetterDraft, 'subject' | 'body'>): boolean =>
  `${subject}${body}`.trim() !== ''

const isDraft = (item: unknown): item is LetterDraft =>
  typeof (item as LetterDraft | null)?.id === 'string' && typeof (item as LetterDraft).body === 'string'

/**
 * What is stored, the newest first. A store that can't be read throws: nothing may then be written over it. A text that is no
 * list is set aside.
 */
async function read(uid: string): Promise<LetterDraft[]> {
  const text = await store.get(keyOf(uid))
  if (!text) return []
  try {
    const list: unknown = JSON.parse(text)
    if (Array.isArray(list)) return list.filter(isDraft).sort((a, b) => b.updatedAt - a.updatedAt)
  } catch {}
  await setAside(keyOf(uid), text)
  return []
}

const listeners = new Set<() => void>()

async function write(uid: string, drafts: LetterDraft[]) {
  await store.set(keyOf(uid), JSON.stringify(drafts))
  for (const listener of listeners) listener()
}

/** Hears of every change to the drafts. */
export function onDrafts(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Null when the phone's store can't be read just now. */
export const listDrafts = (uid: string): Promise<LetterDraft[] | null> => queue(() => read(uid)).catch(() => null)

export const getDraft = async (uid: string, id: string): Promise<LetterDraft | null> =>
  (await listDrafts(uid))?.find((draft) => draft.id === id) ?? null

export function keepDraft(uid: string, draft: LetterDraft): Promise<'saved' | 'full' | 'failed'> {
  return queue(async () => {
    const drafts = await read(uid)
    const others = drafts.filter(({ id }) => id !== draft.id)
    if (others.length === drafts.length && drafts.length >= MOST) return 'full' as const
    await write(uid, [{ ...draft, updatedAt: Date.now() }, ...others])
    return 'saved' as const
  }).catch(() => 'failed' as const)
}

/** Changes in one step what lies there by now: nothing that was written meanwhile gets lost. Answers whether the phone took it. */
const change = (uid: string, next: (drafts: LetterDraft[]) => LetterDraft[]): Promise<boolean> =>
  queue(async () => {
    const drafts = await read(uid)
    const left = next(drafts)
    if (left.length < drafts.length || left.some((draft, at) => draft !== drafts[at])) await write(uid, left)
    return true
  }).catch(() => false)

/** Takes out every draft of which this is true by now: one that has newer words stays. Answers whether none is left. */
export const dropDrafts = (uid: string, isOver: (draft: LetterDraft) => boolean): Promise<boolean> =>
  change(uid, (drafts) => drafts.filter((draft) => !isOver(draft)))

export const deleteDraft = (uid: string, id: string): Promise<boolean> => dropDrafts(uid, (draft) => draft.id === id)

/**
 * Lets the draft of a letter that is on its way be what that one is taken back into. It is another letter from now on: posted under
 * the same id it could be deleted by the taking back. Answers whether the draft was there still.
 */
export async function takeBackInto(
  uid: string,
  id: string,
  taken: Pick<LetterDraft, 'takenBack' | 'takenWords'>,
): Promise<boolean> {
  let isThere = false
  const isKept = await change(uid, (drafts) => {
    isThere = drafts.some((draft) => draft.id === id)
    return drafts.map((draft) => (draft.id === id ? { ...draft, ...taken, id: uuidv4() } : draft))
  })
  return isKept && isThere
}

/** A letter that was being taken back is gone. One that was posted anew meanwhile doesn't come back as a draft. */
export const noteTakenBack = (uid: string, letterId: string): Promise<boolean> =>
  change(uid, (drafts) =>
    drafts.map((draft) => (draft.takenBack === letterId ? { ...draft, takenBack: undefined } : draft)),
  )
