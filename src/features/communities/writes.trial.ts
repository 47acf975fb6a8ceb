import { tried } from '@/core/data/write-trials'
import { uuidv4 } from '@/core/ids'
import { operate } from '../../../backend/testing'
import { addTag } from './moderation/moderation-store'
import { addPost } from './posts-store'

type People = { me: { id: string }; other: { id: string } }

/** A community of the other's; `me` is a member, or helps to look after it. */
const inCommunity = (role: 'member' | 'moderator') => ({
  before: async ({ me, other }: People) => {
    const [made] = await operate<{ id: string }>(
      "insert into communities (slug, name) values ($1, 'Owls') returning id",
      [`t_${uuidv4().slice(0, 8)}`],
    )
    await operate(
      "insert into community_members (community_id, user_id, role) values ($1, $2, $3), ($1, $4, 'owner')",
      [made?.id, me.id, role, other.id],
    )
    return made?.id ?? ''
  },
  shut: ({ me }: People, id: string) =>
    operate('update community_members set banned_at = now() where (community_id, user_id) = ($1, $2)', [id, me.id]),
})

const asMember = inCommunity('member')

export default [
  tried('community_posts.title', {
    ...asMember,
    again: 'another',
    make: ({ at, uid, id, words }) =>
      addPost(id, { uid, community: at, title: words, body: '', tag: null, feeling: null, note: '', anon: true }),
  }),
  tried('community_flairs.name', {
    ...inCommunity('moderator'),
    again: 'another',
    make: ({ at, id, words }) => addTag(at, id, words, 0),
  }),
]
