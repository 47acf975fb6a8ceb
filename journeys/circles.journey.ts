import assert from 'node:assert/strict'
import { settled } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { journey, visitorJourney } from './stage.ts'

const INVITATION = /^.+ invited you to Lantern walkers on Wendlow: wendlownative:\/\/join\/\w{8}$/

journey(
  'A circle is made once, though its answer got lost, and a friend joins by the whole invitation',
  async (stage) => {
    const { page, context, open, see, press, write, another, loseAnswer } = stage
    await context.grantPermissions(['clipboard-read', 'clipboard-write'])
    await open('/circles')
    await press('Create a circle')
    await write('Name', 'Lantern walkers')
    await press('Walk 30 minutes')
    await loseAnswer(/rpc\/create_circle_v2/)
    await press('Create and invite')
    await see('Could not create the circle. Check your connection and try again.')
    await press('Create and invite')
    await see('Paste it where you like.')
    const invitation = await page.evaluate(() => navigator.clipboard.readText())
    assert.match(invitation, INVITATION)

    const friend = await another('Bo')
    await friend.open('/circles')
    await friend.press('Join code')
    await friend.write('Circle code', invitation)
    await friend.press('Join circle')
    await friend.see('Lantern walkers')
    // Closing the share sheet is an answer. Where a browser has neither that nor a clipboard, the words are there to be copied.
    await friend.page.evaluate(() => {
      const none = { value: undefined, configurable: true }
      Object.defineProperty(navigator, 'clipboard', none)
      const close = async () => {
        Object.defineProperty(navigator, 'share', none)
        throw new DOMException('Closed', 'AbortError')
      }
      Object.defineProperty(navigator, 'share', { value: close, configurable: true })
    })
    const share = friend.page.getByRole('button', { name: 'Share', exact: true })
    await share.click()
    await friend.page.waitForFunction(() => !navigator.share)
    await share.click()
    await friend.see('Copy this text')
    assert.match(await friend.page.evaluate(() => String(getSelection())), INVITATION)
    await friend.open('/circles')
    await friend.see('2 members')
    await friend.press('I did it')
    await friend.see('1 of 2 today')

    await open('/circles')
    await see('1 of 2 today')
    assert.equal(await page.getByText('Lantern walkers').filter({ visible: true }).count(), 1)

    // Pressed once: as soon as the list brings it, it goes on by itself.
    await press(/^Create$/)
    await write('Name', 'Garden folk')
    await loseAnswer(/rpc\/create_circle_v2/)
    await press('Create and invite')
    await see('Could not create the circle. Check your connection and try again.')
    await press('I did it')
    await see('Paste it where you like.')
    assert.match(await page.evaluate(() => navigator.clipboard.readText()), / invited you to Garden folk on /)
  },
)

journey('An invitation opens on Join, and the circle itself for whoever is in it', async (stage) => {
  const { page, open, see } = stage
  const join = page.getByRole('button', { name: 'Join', exact: true })
  const owner = await stage.another('Ada')
  const request = { circle_name: 'Readers', _visibility: 'public' }
  const { data } = await owner.person.client.rpc('create_circle_v2', request).single<{ join_code: string }>()
  await open(`/join/${data?.join_code.toLowerCase()}`)
  await see(`Join with code ${data?.join_code}`)
  await join.click()
  await see('Readers')
  // What the others answered before stays with them: it isn't said that nobody did.
  await see('Sealed until you answer')
  await open(`/join/${data?.join_code}`)
  await see('Readers')
  await open('/join/ABCDEF')
  await join.click()
  await see("That link didn't work. The circle may have a new code, so ask for a new link.")
})

visitorJourney('An invitation tells whoever is signed out to sign in first', async ({ page, open, see, press }) => {
  await open('/join/ABCDEF')
  await see('Sign in, then open the link again.')
  await press(/^Sign in$/)
  await page.waitForURL('**/login')
})

journey('Without a connection circles say what is missing, and what was ticked stays so', async (stage) => {
  const { page, person, open, see, press, offline } = stage
  const made = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const circle_id = made.data?.id
  await person.client.from('circle_habits').insert({ circle_id, name: 'Walk' })
  await person.client.from('circle_messages').insert({ circle_id, user_id: person.id, content: 'Who brings tea?' })
  const [today, circles] = ['Today', 'Circles'].map((name) => page.getByRole('tab', { name }))
  await open('/circles')
  await see('You: Who brings tea?')
  await today?.click()
  await see("Today's habit: Walk")
  await press(/^Tick$/)
  await see('Ticked')
  // Of all that the tab shows only the chats can't be read.
  await page.route(/inbox_rows/, (route) => route.abort())
  await Promise.all([page.waitForEvent('requestfailed'), circles?.click()])
  await offline()
  await press(/^Find a public circle/)
  await see("Couldn't load public circles")
  await see('You: Who brings tea?')
  await today?.click()
  await see('Ticked')
})

journey('What is ticked in a circle shows on Today before it is saved, and the other way round', async (stage) => {
  const { page, person, open, see, press } = stage
  const made = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  await person.client.from('circle_habits').insert({ circle_id: made.data?.id, name: 'Walk' })
  const [today, circles] = ['Today', 'Circles'].map((name) => page.getByRole('tab', { name }))
  const onToday = (checked: boolean) => page.getByRole('checkbox', { name: /^Tick.*: Walk, Crew$/, checked })
  const inTab = (checked: boolean) => page.getByRole('checkbox', { name: 'I did it: Walk, Crew', checked })
  const ticks = /rest\/v1\/circle_habit_checkins/
  await open('/')
  await onToday(false).waitFor()
  await circles?.click()
  const tick = await holdRequests(stage, ticks)
  await inTab(false).click()
  // Read before the tick is stored: Today no longer lists what was done elsewhere.
  const listed = page.waitForResponse(/rpc\/circles_today/)
  await today?.click()
  await onToday(true).waitFor()
  await listed
  tick()
  await settled(page)
  await onToday(true).waitFor()

  const takeBack = await holdRequests(stage, ticks)
  await onToday(true).click()
  await circles?.click()
  await inTab(false).waitFor()
  // Until the tab has read its circles anew.
  const read = await holdRequests(stage, /rpc\/circles_today/)
  const takenBack = page.waitForResponse(ticks)
  takeBack()
  await takenBack
  await page.waitForTimeout(300)
  assert.equal(await inTab(false).count(), 1)
  read()

  // The circle's page begins with what it showed on the last visit.
  await open('/circles')
  await press(/^Crew/)
  await see('I did it today')
  await press('Back')
  await inTab(false).click()
  await settled(page)
  const readPage = await holdRequests(stage, /rest\/v1/)
  await press(/^Crew/)
  await see('Done today')
  readPage()

  // Whoever leaves it in its chat is back among their circles.
  await page.getByRole('button', { name: 'Chat', exact: true }).click()
  await press('Chat menu')
  await press('Leave and delete circle')
  await page.getByRole('button', { name: 'Leave', exact: true }).click()
  await see('No circles yet')
})

journey(
  'Somebody ticks one circle after another, and none moves under the next tap',
  async ({ page, person, open }) => {
    const { client, id: user_id } = person
    const say = async (name: string, habit = false) => {
      const found = await client.from('circles').select('id').eq('name', name).maybeSingle()
      const circle_id =
        found.data?.id ??
        (await client.rpc('create_circle_v2', { circle_name: name }).single<{ id: string }>()).data?.id
      if (habit) await client.from('circle_habits').insert({ circle_id, name: 'Walk' })
      await client.from('circle_messages').insert({ circle_id, user_id, content: 'Who is in?' })
    }
    for (const name of ['Night', 'Noon', 'Dawn']) await say(name, true)
    const boxes = page.getByRole('checkbox')
    const names = () => boxes.evaluateAll((all) => all.map((one) => one.getAttribute('aria-label')?.split(', ')[1]))
    await open('/circles')
    await boxes.nth(2).waitFor()
    assert.deepEqual(await names(), ['Dawn', 'Noon', 'Night'])
    // It would come first as soon as the tab is read anew, which a tick does.
    await say('Night')
    await Promise.all([page.waitForResponse(/rpc\/circles_today/), boxes.nth(0).click()])
    await settled(page)
    assert.deepEqual(await names(), ['Dawn', 'Noon', 'Night'])
  },
)
