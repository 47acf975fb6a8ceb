import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { isoDay } from '@/core/days'
import thoughts from '@/features/thoughts/day-source'
import { newPerson, operate } from '../../../backend/testing'
import community from './day-source'

test('a day tells what somebody wrote in communities and thought aloud, without what was taken back', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  await backend.rpc('accept_terms', { _version: '1' })
  const [made] = await operate<{ id: string }>('insert into communities (slug, name) values ($1, $2) returning id', [
    `d_${me.id.slice(0, 8)}`,
    'Night owls',
  ])
  const community_id = made?.id ?? ''
  await operate('insert into community_members (community_id, user_id) values ($1, $2)', [community_id, me.id])
  const posts = backend.from('community_posts')
  const post = (await posts.insert({ community_id, title: 'Awake at three' }).select('id').single()).data?.id ?? ''
  const gone = await posts.insert({ community_id, title: 'Never mind' }).select('id').single()
  await posts.update({ deleted_at: new Date().toISOString() }).eq('id', gone.data?.id ?? '')
  await backend.from('community_replies').insert({ community_id, post_id: post, body: 'Still\nawake' })
  await backend.from('thoughts').insert({ content: '  One   owl ', is_public: true })
  await backend.from('thoughts').insert({ content: 'Mine', is_public: false })

  const sources = [community, thoughts]
  const lines = await Promise.all(sources.map(readDay(me.id, isoDay(new Date()), sources)))
  expect(lines.flat().map(({ text, detail }) => `${text}: ${detail}`)).toEqual([
    'Posted in Night owls: Awake at three',
    'Replied in Night owls: Still awake',
    'Shared a thought: One owl',
    'Kept a thought: Mine',
  ])
})
