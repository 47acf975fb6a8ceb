import { equal } from 'node:assert/strict'
import { journey } from './stage.ts'

journey("The weekly review, skin photos and a shared page of one's own are there without a network", async (stage) => {
  const { page, person, open, see, offline, online, another } = stage
  const { client, id: user_id } = person
  const date = new Date().toLocaleDateString('sv')
  const shared = { user_id, date, content: '<p>The heron came back</p>', is_published: true }
  const { data: mine } = await client.from('journal_entries').insert(shared).select('id').single()
  const skin = { local_date: '2026-03-05', path: `${user_id}/2026-03-05-front.jpg`, area: 'front' }
  await client.from('skin_photos').insert(skin)
  const workouts = Array.from({ length: 14 }, (_, ago) => {
    const at = new Date(Date.now() - ago * 86_400_000)
    return { user_id, kind: 'gym', local_date: at.toLocaleDateString('sv'), duration_s: 1800 }
  })
  const trained = await client.from('activity_sessions').insert(workouts)
  equal(trained.error, null)
  const bo = await another('Bo')
  await bo.person.client.from('users').update({ is_private: false }).eq('id', bo.person.id)
  const theirs = { user_id: bo.person.id, date, content: '<p>Only while I share it</p>', is_published: true }
  const { data: other } = await bo.person.client.from('journal_entries').insert(theirs).select('id').single()

  const pages = [
    ['/review', /^You worked out on/],
    ['/skincare-photos', /^5 Mar 2026$/],
    ['/skincare', 'Add a morning skincare routine'],
    [`/entry/${mine?.id}`, 'The heron came back'],
    [`/entry/${other?.id}`, 'Only while I share it'],
  ] as const
  for (const [path, words] of pages) {
    await open(path)
    await see(words)
  }
  await offline()
  for (const [path, words] of pages.slice(0, 4)) {
    await open(path)
    await see(/^You're offline\. This is what your phone saved/)
    await see(words)
  }
  // No failed read has taken the place of what was kept.
  await open(pages[0][0])
  await see(pages[0][1])
  // What others share is theirs to take down.
  await open(pages[4][0])
  await see("Couldn't load this page")
  equal(await page.getByText('Only while I share it').count(), 0)
  await online()
})
