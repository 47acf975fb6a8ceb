import { within } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissing, noteMissing } from '@/core/data/missing'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { keptUntilAnswered, sendOnlyYou } from '@/core/data/only-you'
import { optionalFeature } from './optional-feature'
import { saved } from './saved'

/** A circle whose members may read the pages that somebody keeps private. */
export type SharedCircle = { circleId: string; name: string }

const NOT_SAVED = "That didn't save. Try again."

/** Where turning it off failed: it may be read in a note, far from the switch. */
export const readsOn = (circleName: string) =>
  `${within(circleName)} may still read your private entries. That didn't save.`

const shares = () => backend.from('circle_diary_shares')

const shared = optionalFeature('diary sharing per circle')

/** Whether a circle may read the pages that somebody keeps private. */
export async function loadDiaryShare(uid: string, circleId: string): Promise<Answer<boolean>> {
  const row = shares().select('circle_id').match({ user_id: uid, circle_id: circleId }).maybeSingle()
  const found = await shared<object | null>(row)
  return mapAnswer(found, (value) => value !== null)
}

/** `actual` is what the server holds afterwards, null where that can't be told: nobody should rely on a guess. */
export type SavedShare = { ok: true } | { ok: false; message: string; actual: boolean | null }

/** One after another: a share on a slow way would come after "Stop sharing with every circle". */
const inOrder = <T>(uid: string, write: () => Promise<T>) => inTurnOf(`diary shares ${uid}`, write)

const EVERYWHERE = 'every circle'
const ending = <T>(uid: string, about: string, write: () => Promise<T>) =>
  keptUntilAnswered(uid, 'diary_unshare', about, () => inOrder(uid, write))

/** Ends what was to end when the app was closed before there was an answer. */
export const sendUnshare = sendOnlyYou((user_id, about) =>
  ask(
    shares()
      .delete()
      .match({ user_id, ...(about !== EVERYWHERE && { circle_id: about }) }),
  ),
)

export const saveDiaryShare = (uid: string, circleId: string, on: boolean): Promise<SavedShare> => {
  const save = async (): Promise<SavedShare> => {
    const row = { user_id: uid, circle_id: circleId }
    const answer = await ask(on ? shares().insert(row) : shares().delete().match(row))
    const read = await loadDiaryShare(uid, circleId)
    const actual = read.state === 'ready' ? read.value : null
    if (actual === on) return { ok: true }
    const outcome = saved(answer, NOT_SAVED)
    return { ok: false, message: outcome.ok ? NOT_SAVED : outcome.message, actual }
  }
  return on ? inOrder(uid, save) : ending(uid, circleId, save)
}

/** The circles that still have a share from the old switch for all of them; null when they can't be read. */
export async function loadCarriedShares(uid: string): Promise<SharedCircle[] | null> {
  const found = await readShares(uid, true)
  return found === 'missing' ? [] : found
}

/** The person has looked at them. True only when none is left to look at. */
export async function keepCarriedShares(uid: string): Promise<boolean> {
  await ask(shares().update({ carried: false }).match({ user_id: uid, carried: true }))
  return (await loadCarriedShares(uid))?.length === 0
}

/** "missing": this server shares with no circle by itself. Null: it couldn't be told. */
export const loadMyShares = (uid: string) => readShares(uid, false)

/**
 * Read through the person's memberships, which a screen of many cards reads along with all else that is theirs. By themselves the
 * server doesn't know shares as somebody's: it refused them there, and what was asked with them waited.
 */
async function readShares(uid: string, onlyCarried: boolean): Promise<SharedCircle[] | 'missing' | null> {
  const read = backend
    .from('circle_members')
    .select('circle_id, circles(name), circle_diary_shares!inner(carried)')
    .eq('user_id', uid)
  const { data, error } = await (onlyCarried ? read.eq('circle_diary_shares.carried', true) : read)
  if (isMissing(error)) {
    noteMissing('diary sharing per circle')
    return 'missing'
  }
  if (error) return null
  return data.map(({ circle_id, circles }) => ({ circleId: circle_id, name: circles?.name ?? 'A circle' }))
}

/** Whether any circle may read somebody's private pages. */
export async function sharingAnywhere(uid: string): Promise<boolean | 'missing' | null> {
  const { data, error } = await shares().select('circle_id').eq('user_id', uid).limit(1)
  if (error) return isMissing(error) ? 'missing' : null
  return data.length > 0
}

/** True only when afterwards no circle is left. */
export const stopSharingEverywhere = (uid: string): Promise<boolean> =>
  ending(uid, EVERYWHERE, async () => {
    await shares().delete().eq('user_id', uid)
    return (await sharingAnywhere(uid)) === false
  })
