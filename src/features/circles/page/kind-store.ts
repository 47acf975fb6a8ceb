import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import type { CircleKind } from '../circle-kinds'
import { KIND_REFUSALS } from '../joining/visibility-store'
import { type Saved, saved } from '../saved'

/** Says what a circle is for, and with it which questions it is asked. */
export async function saveCircleKind(circleId: string, kind: CircleKind): Promise<Saved> {
  const answer = await surely(`circle kind ${circleId}`, () =>
    ask(backend.rpc('set_circle_kind', { _circle_id: circleId, _kind: kind })),
  )
  changed('circles')
  return saved(answer, 'Could not change the circle type. Try again.', {
    ...KIND_REFUSALS,
    'only the circle owner': 'Only the circle owner can change what it is for.',
  })
}
