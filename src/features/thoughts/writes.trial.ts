import { type People, tried } from '@/core/data/write-trials'
import { uuidv4 } from '@/core/ids'
import { addThought, addThoughtReply } from './thoughts-store'

const agreed = ({ me }: Pick<People, 'me'>) => me.client.rpc('accept_terms', { _version: '1' })

export default [
  tried('thoughts.content', {
    before: async (people) => void (await agreed(people)),
    make: ({ uid, id, words }) => addThought(id, { uid, text: words, picture: null, anon: true }),
  }),
  tried('thought_comments.body', {
    before: async ({ me, other }) => {
      await Promise.all([agreed({ me }), agreed({ me: other })])
      const id = uuidv4()
      await other.client.from('thoughts').insert({ id, user_id: other.id, content: 'Awake' })
      return id
    },
    shut: ({ me, other }) => other.client.from('blocks').insert({ blocker_id: other.id, blocked_id: me.id }),
    make: ({ at, uid, id, words }) => addThoughtReply(id, { uid, thought: at, text: words, anon: true }),
  }),
]
