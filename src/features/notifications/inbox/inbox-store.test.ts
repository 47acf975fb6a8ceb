import { backend } from '@/core/data/backend'
import { newPerson, operate, type Person } from '../../../../backend/testing'
import { countUnread, loadNotices, markAllRead, markRead } from './inbox-store'

let me: Person

beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})

test('the newest fifty come with their actors, and all are marked read at once', async () => {
  const ann = await newPerson(undefined, 'Ann')
  await operate(
    `insert into notifications (user_id, actor_id, type, created_at)
     select $1, case when n = 1 then $2::uuid end, 'post_liked', now() - n * interval '1 hour'
     from generate_series(1, 60) n`,
    [me.id, ann.id],
  )
  const notices = await loadNotices(me.id)
  expect(notices.map(({ actorName }) => actorName)).toEqual(['Ann', ...Array.from({ length: 49 }, () => null)])
  expect(notices[0]).toMatchObject({ type: 'post_liked', isRead: false, metadata: {}, actorId: ann.id })

  await markRead(notices[0]?.id ?? '')
  expect((await loadNotices(me.id)).filter(({ isRead }) => isRead)).toHaveLength(1)
  // The bell says "9+".
  expect(await countUnread(me.id)).toBe(10)
  await markAllRead(me.id)
  expect(await countUnread(me.id)).toBe(0)
})
