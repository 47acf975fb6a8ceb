import { inCircle, type People, tried } from '@/core/data/write-trials'
import { uuidOf } from '@/core/ids'
import { writeLately } from '../../../backend/testing'
import type { ThreadKey } from './thread/chat-message'
import { edit } from './thread/message-actions'
import { send } from './thread/sending'

const circle = (uid: string, id: string): ThreadKey => ({ uid, kind: 'circle', id, channelId: null })
const two = (uid: string, id: string): ThreadKey => ({ uid, kind: 'dm', id, channelId: null })
/** The composer gives other words another id. */
const said = (id: string, words: string) => ({ id: uuidOf(`${id} ${words}`), content: words, replyToId: null })
const wordsOf = (seen: { content?: string | null }[]) => seen.map(({ content }) => content ?? '')

export default [
  tried('circle_messages.content', {
    ...inCircle,
    again: 'another',
    make: ({ at, uid, id, words }) => send(circle(uid, at), said(id, words)),
    change: ({ at, uid, row, words, seen }) => edit(circle(uid, at), row.id, words, wordsOf(seen)),
  }),
  tried('messages.content', {
    before: async ({ me, other }: People) => {
      await writeLately(me, other)
      return (await me.client.rpc('start_dm', { _peer: other.id })).data as string
    },
    shut: ({ me, other }) => other.client.from('blocks').insert({ blocked_id: me.id }),
    again: 'another',
    make: ({ at, uid, id, words }) => send(two(uid, at), said(id, words)),
    change: ({ at, uid, row, words, seen }) => edit(two(uid, at), row.id, words, wordsOf(seen)),
  }),
]
