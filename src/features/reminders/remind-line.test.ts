import type { ChatFacts } from '@/core/chat-places'
import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { forgetNudgesOnThisPhone } from '@/features/notifications/nudges'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson, operate, runDue } from '../../../backend/testing'
import { takeRemindLine } from './remind-line'
import { loadScheduled } from './reminders-store'
import { cancelItem, setItem, syncReminders } from './set-item'

test('a line of a direct chat reminds its writer alone, once however often its answer is lost', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  await store.set('wendlow.browser.notices', 'denied')
  await forgetNudgesOnThisPhone()
  const chat: ChatFacts = {
    uid: me.id,
    chat: { kind: 'dm', id: uuidv4(), peerId: null, isBlocked: false },
    title: 'Ben',
    channelId: null,
    members: [],
    role: 'member',
    composer: { text: () => '', write: () => {} },
  }
  expect(takeRemindLine('/remind circle 2h stretch', chat)).toMatch(/^Circle reminders work inside a circle/)
  expect(takeRemindLine('/remind me stretch', chat)).toMatch(/^When should it go/)

  const id = uuidv4()
  const send = async () => {
    const taken = takeRemindLine('/remind me 2h stretch', chat)
    return typeof taken === 'string' ? taken : taken.write(id)
  }
  expect(await send()).toMatchObject({ value: expect.stringMatching(/^Reminder set for .*Notifications are off/) })
  await store.set('wendlow.browser.notices', 'granted')
  await send()
  await syncReminders(me.id)
  expect((await laidNotices()).map(({ content }) => content.body)).toEqual(['stretch'])

  // Its notice is there when the phone reminds, which it still does.
  await operate(`update scheduled_items set fire_at = now() + interval '9 seconds' where user_id = $1`, [me.id])
  await runDue()
  const notices = await backend.from('notifications').select('summary').eq('type', 'reminder')
  expect(notices.data).toEqual([{ summary: 'stretch' }])
  await syncReminders(me.id)
  expect(await laidNotices()).toHaveLength(1)

  await operate('update scheduled_items set fire_at = now() where user_id = $1', [me.id])
  expect(await send()).toEqual({ state: 'ready', value: 'That has gone out already.' })
  await syncReminders(me.id)
  expect(await laidNotices()).toEqual([])
})

test('what was set is laid, and what was cancelled goes, though the line breaks right after', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  await store.set('wendlow.browser.notices', 'granted')
  await forgetNudgesOnThisPhone()
  const send = globalThis.fetch
  const broken = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation((input, init) =>
      /scheduled_items\?/.test(String(input)) ? Promise.reject(new TypeError('Failed to fetch')) : send(input, init),
    )
  const at = new Date(Date.now() + 3_600_000)
  const item = { id: uuidv4(), kind: 'remind_me' as const, circleId: null, channelId: null, body: 'stretch', at }
  const laid = async () => (await laidNotices()).map(({ content }) => content.body)
  await setItem(me.id, item)
  while ((await laid()).length === 0) await new Promise((done) => setTimeout(done, 20))
  await cancelItem(me.id, item.id)
  expect(await laid()).toEqual([])
  broken.mockRestore()
})

test('what is cancelled while its lost answer is asked for again stays cancelled', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const id = uuidv4()
  const send = globalThis.fetch
  let cancelled: ReturnType<typeof cancelItem> | undefined
  const cut = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init)
    if (cancelled || !/schedule_item/.test(String(input))) return answer
    cancelled = cancelItem(me.id, id)
    throw new TypeError('Failed to fetch')
  })
  const at = new Date(Date.now() + 3_600_000)
  await setItem(me.id, { id, kind: 'remind_me', circleId: null, channelId: null, body: 'stretch', at })
  expect(await cancelled).toMatchObject({ state: 'ready' })
  cut.mockRestore()
  expect((await backend.from('scheduled_items').select('id')).data).toEqual([])
})

test('of many that wait for one moment none takes the place of another when one is cancelled', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const at = new Date(Date.now() + 86_400_000)
  const names = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i', 'j']
  const to = { kind: 'remind_me', circleId: null, channelId: null, at } as const
  for (const body of names) await setItem(me.id, { id: uuidv4(), ...to, body })
  const waiting = async () => {
    const items = await loadScheduled(me.id, null)
    return items.state === 'ready' ? items.value : []
  }
  for (const gone of ['c', 'h', 'e']) {
    const item = (await waiting()).find(({ body }) => body === gone)
    await cancelItem(me.id, `${item?.id}`)
    names.splice(names.indexOf(gone), 1)
    expect((await waiting()).map(({ body }) => body)).toEqual(names)
  }
  // Nor does one that is taken back.
  const id = `${(await waiting())[1]?.id}`
  await cancelItem(me.id, id)
  await setItem(me.id, { id, ...to, body: 'b' })
  expect((await waiting()).map(({ body }) => body)).toEqual(names)
})
