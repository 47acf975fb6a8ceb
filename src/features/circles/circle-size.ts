import type { Answer } from '@/core/data/answer'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { optionalFeature } from './optional-feature'
import { saved } from './saved'

export const CLOSE_MAX = 8
export const GROUP_MAX = 50

/** `cap`: how many people it holds for now. */
export type CircleSize = { mode: 'close' | 'group'; cap: number }

export const SIZE_LINES: Record<CircleSize['mode'], string> = {
  close:
    'For up to 8 people who keep each other going. When someone shares a diary entry here, the chat gets a short note.',
  group:
    'For up to 50 people doing something together. Diary entries reach this circle only from people who turn sharing on here.',
}

export const GROUP_SHARING_LINE =
  'Private entries shared here by the old Settings switch become private again. Anyone can turn sharing on for this circle on its page.'

export function sizeTitle({ mode, cap }: CircleSize): string {
  if (mode === 'close') return 'Close (2 to 8)'
  return cap < GROUP_MAX ? `Group (up to ${cap} for now)` : 'Group (9 to 50)'
}

/** Whether the chat gets a note of every shared page, whatever its writer chose for this circle. Null: not loaded. */
export const getsPublishNote = (size: CircleSize | null, memberCount: number): boolean =>
  memberCount <= CLOSE_MAX && size?.mode !== 'group'

const NOT_SAVED = "That didn't save. Check your connection and try again."
const REFUSALS = {
  'size:too_many': 'This circle has more than 8 people, so it stays a Group.',
  'size:not_owner': "Only the circle's owner can change its size.",
}

const sizes = optionalFeature('circle sizes')

export async function loadCircleSize(circleId: string): Promise<Answer<CircleSize>> {
  const found = await sizes(backend.from('circles').select('size_mode, max_members').eq('id', circleId).single())
  if (found.state !== 'ready') return found
  const mode = found.value.size_mode === 'group' ? 'group' : 'close'
  return { state: 'ready', value: { mode, cap: found.value.max_members ?? (mode === 'group' ? GROUP_MAX : CLOSE_MAX) } }
}

/** `actual` is what the server holds afterwards, null where that can't be told. */
export type SavedSize = { ok: true; size: CircleSize } | { ok: false; message: string; actual: CircleSize | null }

export async function saveCircleSize(circleId: string, mode: CircleSize['mode']): Promise<SavedSize> {
  const answer = await surely(`circle size ${circleId}`, () =>
    ask(backend.rpc('set_circle_size', { _circle: circleId, _mode: mode })),
  )
  const read = await loadCircleSize(circleId)
  const actual = read.state === 'ready' ? read.value : null
  const isHeld = actual?.mode === mode && (mode === 'close' || actual.cap >= GROUP_MAX)
  const isLost = answer.state === 'failed' && answer.why === 'offline'
  if (isHeld && (answer.state === 'ready' || isLost)) {
    changed('circles', 'circle_diary_shares')
    return { ok: true, size: actual }
  }
  const outcome = saved(answer, NOT_SAVED, REFUSALS)
  return { ok: false, message: outcome.ok ? NOT_SAVED : outcome.message, actual }
}
