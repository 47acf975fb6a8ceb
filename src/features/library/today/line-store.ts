import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { forgetCopiesOf } from '@/core/data/copies'
import { surely } from '@/core/data/last-press'

/** A kept line or a thought that comes back on a day. */
export type ShelfLine = {
  kind: 'quote' | 'note'
  id: string
  item_id: string
  title: string
  body: string
  location: string | null
  local_date: string
  mood: string | null
  /** Another one may come today. */
  more: boolean
}

/** So begin the names of what the phone keeps of each day's line. */
export const LINE_COPIES = 'library-line:'

type Day = { today: string; isHard: boolean }

const asked = async ({ today, isHard }: Day, another: boolean): Promise<Answer<ShelfLine | null>> => {
  const request = backend.rpc('library_line', { _today: today, _hard: isHard, _another: another })
  return mapAnswer(await ask(request), ([line]) => (line as ShelfLine | undefined) ?? null)
}

/** The day's line: the same one until there is a reason for another. Null where none may come. */
export const loadLine = (day: Day) => asked(day, false)

/** Over which line another one was asked for last. Where no answer came, that one may be the day's by now. */
let drawnOver = ''

/** One more than the line that is `shown`. Null: that was all for today. */
export const drawLine = (day: Day, shown: string) =>
  surely('library line', async () => {
    const stands = drawnOver === shown ? await loadLine(day) : null
    if (stands && (stands.state !== 'ready' || stands.value?.id !== shown)) return stands
    drawnOver = shown
    return asked(day, true)
  })

/** The line won't come back, also not from what this phone has kept of the day; or it may again. */
export async function muteLine(
  uid: string,
  { kind, id }: Pick<ShelfLine, 'kind' | 'id'>,
  muted = true,
): Promise<Answer<unknown>> {
  const row = { user_id: uid, kind, ref_id: id, muted }
  const saved = await surely('library line', () =>
    ask(backend.from('library_resurface').upsert(row, { onConflict: 'user_id,kind,ref_id' }).select('muted')),
  )
  if (saved.state === 'ready') await forgetCopiesOf(uid, LINE_COPIES)
  return saved
}
