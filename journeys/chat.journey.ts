import assert, { ok } from 'node:assert/strict'
import type { BrowserContext, Page } from 'playwright-core'
import { operate, type Person, writeLately } from '../backend/testing.ts'
import { holdAnswer } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey, movingJourney } from './stage.ts'

/** The chat of two people who both write regularly. */
async function chatOf(one: Person, other: Person): Promise<string> {
  await writeLately(one, other)
  const { data, error } = await one.client.rpc('start_dm', { _peer: other.id })
  if (error) throw new Error(error.message)
  return data
}

/** A line that can die as a phone's does: it looks open, and nothing goes through it any more. Answers how to kill it. */
async function mortalLine(context: BrowserContext): Promise<() => void> {
  let deaths = 0
  await context.routeWebSocket(/realtime/, (phone) => {
    const born = deaths
    const server = phone.connectToServer()
    phone.onMessage((told) => born === deaths && server.send(told))
    server.onMessage((told) => born === deaths && phone.send(told))
  })
  return () => {
    deaths += 1
  }
}

/** The app goes to the background, or comes back. */
const putAway = (page: Page, isAway: boolean) =>
  page.evaluate(
    (state) => {
      Object.defineProperty(document, 'visibilityState', { get: () => state, configurable: true })
      Object.defineProperty(document, 'hidden', { get: () => state === 'hidden', configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    },
    isAway ? 'hidden' : 'visible',
  )

const countOf = (page: Page, words: string) => page.getByText(words, { exact: true }).filter({ visible: true }).count()

journey('Two people write to each other, and see each other typing and reading', async (stage) => {
  const { open, see, press, write, another } = stage
  const ann = await another('Ann')
  const chat = await chatOf(stage.person, ann.person)
  await open(`/chat/${chat}?kind=dm&title=Ann`)
  await see('Say hi 👋')
  await write('Message…', 'Hello Ann')
  await press('Send')
  await see('Hello Ann')
  await ann.open(`/chat/${chat}?kind=dm`)
  await ann.see('Hello Ann')
  await see('online')
  await ann.write('Message…', 'Good morning')
  await see('typing…')
  await ann.press('Send')
  await see('Good morning')
  await ann.page.getByLabel('Read', { exact: true }).waitFor()
})

journey('What came while the line was dead stands right on return, and only then counts as read', async (stage) => {
  const { page, context, person, open, see, another, offline } = stage
  const ann = await another('Ann')
  const chat = await chatOf(person, ann.person)
  const say = async (content: string) => {
    const row = { conversation_id: chat, user_id: ann.person.id, content }
    const { data } = await ann.person.client.from('messages').insert(row).select('id').single()
    return data?.id
  }
  const readAt = async () => {
    const members = ann.person.client.from('conversation_members').select('last_read_at')
    const { data } = await members.match({ conversation_id: chat, user_id: person.id }).single()
    return data?.last_read_at
  }
  const killLine = await mortalLine(context)
  const first = await say('See you at four')
  await open(`/chat/${chat}?kind=dm&title=Ann`)
  await see('See you at four')
  const before = await until(readAt, (at) => !!at)

  await putAway(page, true)
  killLine()
  const [, , third] = [await say('Or five'), await say('I bring cake'), await say('Wrong chat, sorry')]
  await ann.person.client.from('messages').update({ content: 'See you at six' }).eq('id', first)
  await ann.person.client.from('messages').update({ deleted_at: new Date().toISOString() }).eq('id', third)
  assert.equal(await readAt(), before)
  await putAway(page, false)
  await see('I bring cake')
  await see('See you at six')
  const shown = ['See you at six', 'Or five', 'I bring cake', 'See you at four', 'Wrong chat, sorry']
  await until(
    () => Promise.all(shown.map((words) => countOf(page, words))),
    (counts) => counts.join() === '1,1,1,0,0',
  )
  await until(readAt, (at) => at !== before)
  // The new line hears again.
  await say('Are you there?')
  await see('Are you there?')
  await untilKept(page, 'Are you there?')
  await offline()
  await page.reload()
  await see('Are you there?')
})

journey('What did not go out is sent later, and never twice', async (stage) => {
  const { page, context, person, open, see, press, write, another, loseAnswer, offline, online } = stage
  const ann = await another('Ann')
  const chat = await chatOf(person, ann.person)
  const killLine = await mortalLine(context)
  await open(`/chat/${chat}?kind=dm&title=Ann`)
  await see('Say hi 👋')
  killLine()
  await loseAnswer(/rest\/v1\/messages/)
  await write('Message…', 'Tea at four?')
  await press('Send')
  await see(/Your message is back in the box/)
  await press('Send')
  await see('Tea at four?')
  const stored = async () => {
    const { data } = await ann.person.client.from('messages').select('content, media_url').eq('conversation_id', chat)
    return data ?? []
  }
  assert.equal((await stored()).length, 1)

  await offline()
  await press('Photo, file, poll and more')
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(/^File$/)])
  await chooser.setFiles({ name: 'list.txt', mimeType: 'text/plain', buffer: Buffer.from('Flour, eggs') })
  await see('Upload failed')
  await page.reload()
  await see('Not sent')
  await online()
  await press('list.txt')
  await press('Try again')
  await ann.open(`/chat/${chat}?kind=dm`)
  await ann.see('Tea at four?')
  const rows = await stored()
  assert.equal(rows.length, 2)
  assert.ok(rows.some(({ media_url }) => media_url?.startsWith(person.id)))
})

journey("A circle's chat opens at the channel and the words it was left with, until one is removed", async (stage) => {
  const { page, context, person, open, see, press, write, another, offline } = stage
  const ann = await another('Ann')
  const made = await ann.person.client
    .rpc('create_circle_v2', { circle_name: 'Lantern walkers' })
    .single<{ id: string; join_code: string }>()
  const id = made.data?.id
  await person.client.rpc('join_circle', { code: made.data?.join_code })
  await ann.person.client.rpc('create_circle_channel', { _circle: id, _name: 'Plans', _topic: 'Where we walk' })
  await open(`/chat/${id}?kind=circle`)
  await see('Say hi 👋')
  await press('#plans')
  await see('Where we walk')
  await write('Message #plans…', 'Along the river?')
  await press('Send')
  await ann.open(`/chat/${id}?kind=circle`)
  await ann.page.getByLabel('1 unread').first().waitFor()
  await ann.press('#plans')
  await ann.see('Along the river?')
  await ann.write('Message #plans…', 'Yes!')
  await ann.press('Send')
  await see('Yes!')
  // A channel that comes meanwhile shows with the first word in it.
  const photos = await ann.person.client.rpc('create_circle_channel', { _circle: id, _name: 'Photos' })
  const first = { circle_id: id, channel_id: photos.data, user_id: ann.person.id, content: 'From Sunday' }
  await ann.person.client.from('circle_messages').insert(first)
  await page.getByRole('button', { name: /^#photos.*1/ }).waitFor()

  await untilKept(page, 'Yes!')
  await offline()
  await page.reload()
  await see('Along the river?')
  await see('No connection')
  await context.unrouteAll()
  await ann.person.client.from('circle_members').delete().match({ circle_id: id, user_id: person.id })
  await page.reload()
  await see("This chat isn't open to you")
})

journey(
  'After a long time away one begins at the first new message, and a link leads to one far above',
  async (stage) => {
    const { page, person, open, see, press, write, another, offline, online } = stage
    const ann = await another('Ann')
    const made = await ann.person.client
      .rpc('create_circle_v2', { circle_name: 'Lantern walkers' })
      .single<{ id: string; join_code: string }>()
    const id = made.data?.id
    await person.client.rpc('join_circle', { code: made.data?.join_code })
    const url = (person.client as unknown as { supabaseUrl: string }).supabaseUrl
    await operate(
      `with before as (update circle_members set joined_at = joined_at - interval '1 year' where circle_id = $1 returning *)
     insert into circle_reads select circle_id, user_id, now() - interval '61 minutes' from before`,
      [id],
      url,
    )
    const said = await operate<{ id: string }>(
      `insert into circle_messages (circle_id, user_id, content, created_at)
     select $1, $2, 'Lap ' || n, now() - (300 - n) * interval '1 minute' from generate_series(1, 299) n returning id`,
      [id, ann.person.id],
      url,
    )
    const inView = (words: string) =>
      page.waitForFunction(
        (text) =>
          [...document.querySelectorAll('div')].some((one) => {
            const { top, height } = one.getBoundingClientRect()
            return one.textContent === text && height > 0 && top > 100 && top < innerHeight - 100
          }),
        words,
      )
    await ann.person.client.rpc('set_circle_message_pin', { _message: said[4]?.id, _pinned: true })
    await open(`/chat/${id}?kind=circle`)
    await see('61 new messages')
    await inView('Lap 239')
    // Whoever has begun to write by then stays where they are.
    const found = await holdAnswer(stage, /circle_messages\?.*id=eq/)
    await press(/^Pinned: Lap 5/)
    await see('Looking for that message…')
    await write('Message #general…', 'On my way')
    await found()
    await page.waitForTimeout(600)
    await inView('Lap 239')
    await press(/^Pinned: Lap 5/)
    await inView('Lap 5')
    await open(`/chat/${id}?kind=circle&focus=${said[19]?.id}`)
    await inView('Lap 20')
    // What was read isn't new again for whoever opens it without a connection.
    await offline()
    await open(`/chat/${id}?kind=circle`)
    await see('No connection')
    await online()
    await see('2 members')
    await page.waitForTimeout(1000)
    assert.equal(await page.getByText(/new messages$/).count(), 0)

    // Nor for whoever looks into another channel, and is back before that has loaded.
    await ann.person.client.rpc('create_circle_channel', { _circle: id, _name: 'plans' })
    await operate(
      `insert into circle_messages (circle_id, user_id, content, created_at)
     select $1, $2, 'Mile ' || n, now() + n * interval '1 millisecond' from generate_series(1, 20) n`,
      [id, ann.person.id],
      url,
    )
    await open(`/chat/${id}?kind=circle`)
    await see('20 new messages')
    await press('To the newest message')
    await inView('Mile 20')
    const plans = await holdAnswer(stage, /circle_messages\?/)
    await press(/^#plans/)
    await press(/^#general/)
    await plans()
    await page.waitForTimeout(1000)
    await inView('Mile 20')
    assert.equal(await page.getByText(/new messages$/).count(), 0)
  },
)

movingJourney('Who answers from above new messages sees their own words below them', async (stage) => {
  const { page, person, open, see, write, press, another } = stage
  const ann = await another('Ann')
  const chat = await chatOf(person, ann.person)
  const url = (person.client as unknown as { supabaseUrl: string }).supabaseUrl
  await operate(
    `insert into messages (conversation_id, user_id, content, created_at)
     select $1, $2, 'Lap ' || n || repeat(' and on', n * 7 % 40), now() - (99 - n) * interval '1 minute' from generate_series(1, 98) n`,
    [chat, ann.person.id],
    url,
  )
  await operate(
    `update conversation_members set last_read_at = now() - interval '15.5 minutes' where (conversation_id, user_id) = ($1, $2)`,
    [chat, person.id],
    url,
  )
  await open(`/chat/${chat}?kind=dm&title=Ann`)
  await see('15 new messages')
  await page.getByLabel('To the newest message').waitFor()
  await write('Message…', 'I am there')
  await press('Send')
  await page.getByLabel('To the newest message').waitFor({ state: 'detached' })
  const isWhole = () =>
    page
      .getByText('I am there', { exact: true })
      .last()
      .evaluate((words) => {
        const { bottom } = words.getBoundingClientRect()
        const field = document.querySelector('textarea')?.getBoundingClientRect()
        return bottom < (field?.top ?? 0)
      })
  await until(isWhole, (whole) => whole)
  await page.waitForTimeout(600)
  ok(await isWhole(), 'It went out of view again')
})
