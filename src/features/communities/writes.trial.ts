import { tried } from '@/core/data/write-trials'
import { uuidv4 } from '@/core/ids'
import { operate, type Person } from '../../../backend/testing'
import { addTag } from './moderation/moderation-store'
import { addPost, addReply } from './posts-store'
import type { CommunityPost } from './types'

type People = { me: { id: string }; other: Person }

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

const underPost = {
  before: async (people: People) => {
    const community_id = await asMember.before(people)
    await people.other.client.rpc('accept_terms', { _version: '1' })
    const posts = people.other.client.from('community_posts')
    const made = await posts.insert({ community_id, title: 'Awake' }).select('id').single()
    return { id: made.data?.id, community_id } as CommunityPost
  },
  shut: (people: People, { community_id }: CommunityPost) => asMember.shut(people, community_id),
}

export default [
  tried('community_posts.title', {
    ...asMember,
    make: ({ at, uid, id, words }) =>
      addPost(id, { uid, community: at, title: words, body: '', tag: null, feeling: null, note: '', anon: true }),
  }),
  tried('community_replies.body', {
    ...underPost,
    make: ({ at, uid, id, words }) => addReply(id, { uid, post: at, parent: null, body: words, anon: true }),
  }),
  tried('community_flairs.name', {
    ...inCommunity('moderator'),
    make: ({ at, id, words }) => addTag(at, id, words, 0),
  }),
]
