import { type People, tried } from '@/core/data/write-trials'
import { uuidv4 } from '@/core/ids'
import { sendReply } from './entry/entry-store'

export default [
  tried('entry_comments.body', {
    before: async ({ other, today }: People) => {
      const id = uuidv4()
      await other.client.from('users').update({ is_private: false }).eq('id', other.id)
      await other.client
        .from('journal_entries')
        .upsert(
          { id, date: today, content: '<p>Ice on the window</p>' },
          { onConflict: 'user_id,date', ignoreDuplicates: true },
        )
      const { data } = await other.client
        .from('journal_entries')
        .update({ is_published: true })
        .eq('date', today)
        .select('id')
      return data?.[0]?.id as string
    },
    shut: ({ me, other }) => other.client.from('blocks').insert({ blocked_id: me.id }),
    make: ({ at, uid, id, words }) =>
      sendReply(id, { entryId: at, uid, parentId: null, visibility: 'public', body: words }),
  }),
]
