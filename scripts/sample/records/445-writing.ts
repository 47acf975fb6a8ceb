import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

const PIECES = [
  {
    kind: 'poem',
    title: 'Snow on the sill',
    mood: 'calm',
    body: 'The street has lost its edges.\nA bicycle is now a thought of one.\n\nWe talk more quietly,\nas if somebody slept.',
  },
  {
    kind: 'essay',
    title: 'What I learned from a broken oven',
    body: 'For three weeks we cooked everything in one pan. It was slower, and we stood closer together.\n\nI had thought that a kitchen is made of things. It is made of waiting, mostly, and of somebody who asks whether it needs more salt.',
  },
  { kind: 'poem', title: null, body: 'Half a line, kept for later: the tram sings in its curve.' },
]

/** A poem that their circle reads, an essay, and a line without a title. */
export const fill: Fill = async (me, days) => {
  const rows = PIECES.map((piece, at) => ({
    ...piece,
    mood: piece.mood ?? null,
    local_date: days.at(-1 - at * 4) ?? days[0],
    timezone: 'Europe/London',
  }))
  const pieces = must(await me.client.from('writing_pieces').insert(rows).select('id, title'))
  const circles = must(await me.client.from('circle_members').select('circle_id').eq('user_id', me.id).limit(1))
  const poem = pieces?.find(({ title }) => title === PIECES[0]?.title)
  if (!poem || !circles?.[0]) return
  must(await me.client.rpc('share_writing_to_circles', { _piece: poem.id, _circles: [circles[0].circle_id] }))
}
