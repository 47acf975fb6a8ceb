import { deepEqual, equal, ok } from 'node:assert/strict'
import type { Page } from 'playwright-core'
import { operate, writeLately } from '../backend/testing.ts'
import { atRest } from '../scripts/tools/phone.ts'
import { noteDrawn } from './drawn.ts'
import { until } from './notices.ts'
import { journey, movingJourney } from './stage.ts'

const CARDS = 50

/** How many emoji have been set moving: each gets an address of its own. */
const moved = (page: Page) => page.evaluate(() => (window as never as { moved: number }).moved)

movingJourney(
  'In the Feed only those emoji move that stay in view, and not those that one scrolls past',
  async (stage) => {
    const { page, another, open, see } = stage
    const ann = await another('Ann')
    await operate(
      `insert into thoughts (user_id, content, created_at)
     select $1, 'Thought ' || n, now() - n * interval '1 minute' from generate_series(1, ${CARDS}) n`,
      [ann.person.id],
      (ann.person.client as unknown as { supabaseUrl: string }).supabaseUrl,
    )
    await page.addInitScript(() => {
      const counted = Object.assign(window, { moved: 0 })
      const make = URL.createObjectURL
      URL.createObjectURL = (blob: Blob) => {
        counted.moved += 1
        return make(blob)
      }
    })
    await open('/two')
    await see('Thought 1')
    await until(
      () => moved(page),
      (count) => count > 0,
    )
    // Each card stands there for a picture or two.
    await page.evaluate(async () => {
      const list = [...document.querySelectorAll('*')].find(
        (one) => one.scrollHeight > one.clientHeight * 3 && /auto|scroll/.test(getComputedStyle(one).overflowY),
      )
      while (list && list.scrollTop + list.clientHeight < list.scrollHeight - 1) {
        list.scrollTop += list.clientHeight / 2
        await new Promise((done) => requestAnimationFrame(done))
      }
    })
    await see(`Thought ${CARDS}`)
    const count = await moved(page)
    ok(count < CARDS / 2, `${count} emoji moved on ${CARDS} cards`)
  },
)

journey(
  'A long shelf rests while a page lies over it, and stands where it stood',
  async ({ page, person, open, press, see, keep }) => {
    const books = Array.from({ length: 300 }, (_, at) => ({ niche: 'books', title: `Volume ${at}`, status: 'done' }))
    await person.client.from('library_items').insert(books)
    await keep({ 'wendlow:library:shelfView': 'grid' })
    const drawn = () => page.getByText(/^Volume \d+$/).count()
    /** A book in the middle of the screen, once the list stands still. */
    const inTheMiddle = async () => {
      const read = () =>
        page.evaluate(() => {
          const middle = document.elementsFromPoint(180, 420).map((one) => one.textContent ?? '')
          return /Volume \d+/.exec(middle.find((text) => text.includes('Volume')) ?? '')?.[0] ?? ''
        })
      const before = await read()
      await page.waitForTimeout(200)
      return before === (await read()) ? before : ''
    }
    await open('/library')
    await press(/^Books/)
    await see('300 things')
    await until(drawn, (count) => count > 0)
    await page.mouse.move(180, 500)
    await page.mouse.wheel(0, 3000)
    const title = await until(inTheMiddle, (found) => found !== '')
    await page.mouse.click(180, 420)
    await page.waitForURL(/library\/./)
    await see('Take off the shelf')
    ok((await drawn()) < 100, `${await drawn()} books are drawn where nobody sees them`)
    await press(/^Back$/)
    await until(inTheMiddle, (found) => found === title)
  },
)

journey(
  'A message that comes into a chat has no other one drawn anew',
  async ({ page, person, another, open, see }) => {
    const ann = await another('Ann')
    await writeLately(person, ann.person)
    const { data: chat } = await person.client.rpc('start_dm', { _peer: ann.person.id })
    const say = async (content: string) => {
      const row = { id: crypto.randomUUID(), conversation_id: chat, user_id: ann.person.id, content }
      const { error } = await ann.person.client.from('messages').insert(row)
      if (error) throw new Error(error.message)
      return row.id
    }
    for (const words of ['One', 'Two', 'Three', 'Four']) await say(words)
    const drawn = await noteDrawn(page, 'message')
    await open(`/chat/${chat}?kind=dm&title=Ann`)
    await see('Four')
    await atRest(page)
    ok((await drawn()).length >= 4, 'Nothing was noted')
    const id = await say('Five')
    await see('Five')
    await atRest(page)
    deepEqual(await drawn(), [id])
  },
)

journey('Whoever gets to the top of a chat in one jump has what was said before above them', async (stage) => {
  const { page, person, another, open, see } = stage
  const ann = await another('Ann')
  await writeLately(person, ann.person)
  const { data: chat } = await person.client.rpc('start_dm', { _peer: ann.person.id })
  await operate(
    `insert into messages (conversation_id, user_id, content, created_at)
     select $1, $2, 'Line ' || n || repeat(' and on', 14), now() - n * interval '1 minute' from generate_series(1, 100) n`,
    [chat, ann.person.id],
    (ann.person.client as unknown as { supabaseUrl: string }).supabaseUrl,
  )
  await open(`/chat/${chat}?kind=dm&title=Ann`)
  await see(/^Line 1 /)
  await atRest(page)
  /** How much of the chat lies above the screen. */
  const above = (jump: boolean) =>
    page.evaluate((jumps) => {
      const list = [...document.querySelectorAll('*')].find(
        (one) => one.scrollHeight > one.clientHeight + 99 && /auto|scroll/.test(getComputedStyle(one).overflowY),
      )
      if (list && jumps) list.scrollTop = 0
      return list?.scrollTop ?? 0
    }, jump)
  ok((await above(false)) > 999)
  equal(await above(true), 0)
  await until(
    () => above(false),
    (height) => height > 999,
  )
})
