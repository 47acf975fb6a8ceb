import { deepEqual, equal } from 'node:assert/strict'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { built } from './built.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

const DAY_MS = 86_400_000

journey("The weekly review, skin photos and a shared page of one's own are there without a network", async (stage) => {
  const { page, person, open, see, offline, online, another } = stage
  const { client, id: user_id } = person
  const date = new Date().toLocaleDateString('sv')
  const shared = { user_id, date, content: '<p>The heron came back</p>', is_published: true }
  const { data: mine } = await client.from('journal_entries').insert(shared).select('id').single()
  const skin = { local_date: '2026-03-05', path: `${user_id}/2026-03-05-front.jpg`, area: 'front' }
  await client.from('skin_photos').insert(skin)
  const workouts = Array.from({ length: 14 }, (_, ago) => {
    const at = new Date(Date.now() - ago * DAY_MS)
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
    deepEqual(await page.getByText(/^Couldn't load/).allTextContents(), [], path)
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

journey(
  'What one keeps, alone or with others, is there without a network until it is theirs no more',
  async (stage) => {
    const { page, person, open, see, offline, online, another } = stage
    const { client, id: user_id } = person
    const local_date = new Date().toLocaleDateString('sv')
    const add = async (table: string, row: object): Promise<string> => {
      const { data, error } = await client.from(table).insert(row).select('id').single()
      equal(error, null)
      return data?.id
    }
    const bo = await another('Bo')
    const { data: circle } = await bo.person.client
      .rpc('create_circle_v2', { circle_name: 'Crew' })
      .single<{ id: string; join_code: string }>()
    await bo.person.client.from('circle_habits').insert({ circle_id: circle?.id, name: 'Walk 30 minutes' })
    await client.rpc('join_circle', { code: circle?.join_code })
    const { data: users } = await client.from('users').select('id, username').in('id', [user_id, bo.person.id])
    const nameOf = (id: string) => users?.find((user) => user.id === id)?.username
    await client.from('users').update({ bio: 'Slow mornings' }).eq('id', user_id)
    await client.from('body_profile').insert({ user_id, fasting_on: true })
    await add('water_logs', { user_id, local_date, ml: 330 })
    const fasted = { started_at: `${local_date}T00:00:00Z`, ended_at: `${local_date}T00:30:00Z`, local_date }
    await add('fasts', { user_id, ...fasted })
    const goal = crypto.randomUUID()
    await client.from('team_visions').insert({ id: goal, owner_id: user_id, title: 'Swim to the raft' })
    const task = await add('team_tasks', { vision_id: goal, title: 'Book the pool' })
    const walk = await add('activity_sessions', {
      user_id,
      kind: 'walk',
      local_date,
      distance_m: 1310,
      duration_s: 960,
    })
    const cream = await add('skin_products', { name: 'Barrier cream' })
    const lunch = await add('money_entries', { local_date, amount_minor: 500, currency: 'EUR' })

    const ends_on = new Date(Date.now() + 10 * DAY_MS).toLocaleDateString('sv')
    const together = { circle_id: circle?.id, title: 'Walk 300 km', kind: 'amount', unit: 'km', target: 300 }
    const challenge = await add('challenges', { created_by: user_id, starts_on: local_date, ends_on, ...together })

    const pages: [path: string, words: string | RegExp][] = [
      ['/health/water', "Today's glasses"],
      ['/health/fasting', 'Past fasts'],
      [`/team/${goal}`, 'Book the pool'],
      [`/team/task/${task}`, 'Book the pool'],
      [`/u/${nameOf(user_id)}`, 'Slow mornings'],
      [`/walks/${walk}`, /^1\.31/],
      [`/skincare-product?id=${cream}`, 'Barrier cream'],
      [`/money-entry?id=${lunch}`, 'What was it for?'],
      [`/circle/${circle?.id}`, 'Walk 30 minutes'],
      [`/challenge/${challenge}`, /^of 300 km/],
    ]
    for (const [path, words] of pages) {
      await open(path)
      await see(words)
      // Its cards are loaded by themselves.
      await settled(page)
    }
    await open(`/u/${nameOf(bo.person.id)}`)
    await see('Joined')
    await offline()
    for (const [path, words] of pages) {
      await open(path)
      await see(/^You're offline\. This is what your phone saved/)
      await see(words)
      // Who reads one's diary is nothing to be told from a copy.
      deepEqual(await page.getByText(/^Couldn't load (?!your diary sharing)/).allTextContents(), [], path)
    }
    await open(`/u/${nameOf(bo.person.id)}`)
    await see("Couldn't load this profile")
    // In the train on the next morning.
    await page.clock.setSystemTime(Date.now() + DAY_MS)
    await open(`/challenge/${challenge}`)
    await see(/^0 of 300 km, 9 days left/)
    await page.clock.setSystemTime(Date.now())

    // Somebody else takes them out of the circle: the phone hears of it from the list.
    await bo.person.client.from('circle_members').delete().match({ circle_id: circle?.id, user_id })
    await online()
    await open('/circles')
    await see('A small space for you two or a group.')
    await atRest(page)
    await offline()
    await open(`/circle/${circle?.id}`)
    await see("Couldn't load this circle")
    await open(`/challenge/${challenge}`)
    await see("Couldn't load this challenge")
    await online()
  },
)

journey('What was done without a network stands there when the app is opened again, and goes out', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  const { client, id: user_id } = person
  await client.from('habits').insert({ name: 'Water', kind: 'count', target_count: 8 })
  const yesterday = new Date(Date.now() - DAY_MS).toLocaleDateString('sv')
  await client.from('journal_entries').insert({ date: yesterday, content: '<p>Packed for the hut</p>' })
  const drink = async (...counts: number[]) => {
    for (const count of counts) {
      await press(/^Water: \d of 8/)
      await see(`${count} of 8 today. Tap the ring for one more.`)
    }
  }
  for (const [path, words] of [
    ['/progress', 'Total pages'],
    ['/workouts', 'No workouts yet'],
    ['/', 'Today so far'],
    ['/habits', '0 of 8 today. Tap the ring for one more.'],
  ] as const) {
    await open(path)
    if (path !== '/') await see(words)
    await settled(page)
  }
  await drink(1, 2)
  await atRest(page)

  await offline()
  await open('/habits')
  await drink(3, 4, 5)
  if (!built.offlineWrites) {
    await open('/habits')
    await see('5 of 8 today. Tap the ring for one more.')
    return
  }
  await open('/')
  await press('I feel Calm')
  await see(/^Checked in at .* · Calm$/)
  await open('/diary')
  await write('Your page', 'Snow up to the window')
  await press('Save')
  await see(/^Saved on this phone/)
  await open('/workout')
  await press('Add an exercise')
  await write('Search, or type your own', 'Shovel snow')
  await press(/^Add$/)
  await page.getByRole('textbox', { name: 'Set 1 reps' }).fill('40')
  await page.getByRole('button', { name: 'Finish', exact: true }).click()
  await press('45 min')
  await see(/^The workout is kept on this phone/)

  await open('/')
  await see(/^Checked in at .* · Calm$/)
  await see(/^Gym: Shovel snow/)
  await open('/workouts')
  await see(/^Shovel snow · 45 min$/)
  await open('/progress')
  await see('2 days in your current streak. 9 words written in the last year.')
  await open('/habits')
  await see('5 of 8 today. Tap the ring for one more.')
  await drink(6)

  await online()
  await open('/')
  const arrived = async () => {
    const tables = ['habit_counts', 'mood_checkins', 'journal_entries', 'activity_sessions']
    const found = await Promise.all(tables.map((table) => client.from(table).select('user_id').match({ user_id })))
    return found.map(({ data }) => data?.length)
  }
  await until(arrived, (counts) => counts.join() === '1,1,2,1')
  const { data } = await client.from('habit_counts').select('count')
  deepEqual(data, [{ count: 6 }])
})

journey('A page deleted on another phone is quoted no more once this one has been online', async (stage) => {
  const { page, person, open, see, offline } = stage
  const pages = ['Nobody else may read this', 'A quiet day'].map((words, ago) => {
    const date = new Date(Date.now() - (ago + 1) * DAY_MS).toLocaleDateString('sv')
    return { date, content: `<p>${words}</p>` }
  })
  await person.client.from('journal_entries').insert(pages)
  await open('/journal')
  await see('Nobody else may read this')
  await person.client.from('journal_entries').delete().eq('date', pages[0]?.date)
  await open('/')
  await see('A quiet day')
  await settled(page)
  await offline()
  await open('/journal')
  await see('A quiet day')
  equal(await page.getByText('Nobody else may read this').count(), 0)
})
