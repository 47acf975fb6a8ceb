import { deepEqual, equal } from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { settled } from '../scripts/tools/phone.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { storeOf, untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

journey("A friend's page is kept, edited on two phones, and its birthday shows on Today", async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  const today = new Date()
  await open('/friends')
  await press('Add a friend')
  await write('What you call them', 'Sara')
  await offline()
  await press('Add to my book')
  await see("Couldn't save. Your words are still here. Try again.")
  await online()
  await press('Add to my book')
  await see("Add Sara's birthday or how you met, whenever you like.")

  await press('Edit')
  await write('At school, through a friend, at work...', 'On the night bus')
  await write('14', `${today.getDate()}`)
  await write('11', `${today.getMonth() + 1}`)
  // Another phone gives her a nickname meanwhile.
  await person.client.from('friend_pages').update({ nickname: 'Saru' }).eq('name', 'Sara')
  await press('Save')
  await see('How you met: On the night bus')
  await see('Saru')

  await press('On the day')
  await press(/^Allow$/)
  await see('A reminder will come at 9 in the morning.')
  await press('We talked')
  await see("Noted on Sara's page and in today's Day.")
  await press('Undo')
  await see('Nothing written yet. Notes and logs land here, newest first.')
  // Left meanwhile and opened again, the page takes the same tap once more only when it shows the first one.
  const letNote = await holdRequests(stage, /friend_notes\?select=[^&]*$/)
  await press('We talked')
  await press('Back')
  await press(/^Sara/)
  await see('Nothing written yet. Notes and logs land here, newest first.')
  const letRead = await holdRequests(stage, /friend_notes.*friend_id=eq/)
  const read = page.waitForRequest(/friend_notes.*friend_id=eq/)
  letNote()
  await read
  await page.waitForTimeout(300)
  equal(await page.getByRole('button', { name: 'Saving' }).count(), 1)
  letRead()
  await see('Talked')
  await write('What do you notice about Sara lately?', 'Loves figs')
  await press('Keep this note')
  await see("Kept on Sara's page and in today's Day.")
  await page.getByText("Kept on Sara's page and in today's Day.").waitFor({ state: 'detached' })
  await see('Loves figs')

  // More of them than the page shows at first: the way to the others is there also after another page was open.
  const { data: note } = await person.client
    .from('friend_notes')
    .select('friend_id, owner_id, local_date')
    .eq('kind', 'note')
    .single()
  await person.client
    .from('friend_notes')
    .insert(
      Array.from({ length: 20 }, (_, at) => ({ ...note, kind: 'note', body: `Note ${at}`, client_id: randomUUID() })),
    )
  await press('Edit')
  await see('Edit page')
  await press('Back')
  await press('Show older')
  await see('Loves figs')
  await press('Edit')
  await see('Edit page')
  const again = page.waitForResponse(/friend_notes/)
  await press('Back')
  await again
  await settled(page)
  await see('Loves figs')

  await open('/')
  await see("🎂 It's Sara's birthday today.")
  await press('Open page')
  await press('Put away')
  await page.getByRole('dialog').getByRole('button', { name: 'Put away' }).click()
  await press('Bring back')
  await page.getByRole('button', { name: 'Put away' }).waitFor()

  // With the page goes what was begun on it.
  await write('What do you notice about Sara lately?', 'Half a thought')
  await untilKept(page, 'Half a thought')
  await press('Delete page')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete page' }).click()
  await until(
    () => storeOf(page),
    (entries) => !entries.some(([, value]) => value.includes('Half a thought')),
  )
})

journey('A note that was begun before midnight keeps its day, though the app was closed', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const { data } = await person.client.from('friend_pages').insert({ name: 'Sara' }).select('id').single()
  const late = new Date()
  late.setHours(23, 50, 0, 0)
  await page.clock.install({ time: late })
  await open(`/friend/${data?.id}`)
  await write('What do you notice about Sara lately?', 'She sang')
  await untilKept(page, 'She sang')
  await page.clock.setSystemTime(late.getTime() + 9 * 3_600_000)
  await page.reload()
  await see('For yesterday.')
  await press('Keep this note')
  await see("Kept on Sara's page and in yesterday's Day.")
  await page.getByText('For yesterday.').waitFor({ state: 'detached' })
})

journey('Somebody taken out of a day leaves at once, and a second tap there meets nobody else', async (stage) => {
  const { page, person, open, see, offline, online } = stage
  const names = ['Ada', 'Ana', 'Ava']
  const { data: friends } = await person.client
    .from('friend_pages')
    .insert(names.map((name) => ({ name })))
    .select('id, name')
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  const mentions = (friends ?? []).map(({ id }) => ({ friend_id: id, local_date: today, source: 'day' }))
  await person.client.from('friend_mentions').insert(mentions)
  await open('/day')
  await see('People in your day')
  const remove = (name: string) => page.getByRole('button', { name: `Remove ${name}` })
  await remove('Ada').scrollIntoViewIfNeeded()
  await settled(page)
  const box = await remove('Ada').boundingBox()
  if (!box) throw new Error('Ada is not there')
  const tap = () => page.mouse.click(box.x + box.width / 2, box.y + box.height / 2)

  const answer = await holdAnswer(stage, /friend_mentions/)
  await tap()
  await remove('Ada').waitFor({ state: 'detached', timeout: 2000 })
  await answer()
  // A double tap is taken for one.
  await page.waitForTimeout(700)
  await tap()
  await settled(page)
  await offline()
  await remove('Ana').click()
  await see("That didn't save. Try again.")
  await remove('Ana').waitFor()
  await online()
  const { data: left } = await person.client.from('friend_mentions').select('friend_pages(name)')
  deepEqual(left?.map(({ friend_pages }) => (friend_pages as unknown as { name: string }).name).sort(), ['Ana', 'Ava'])
})

journey("A note that was begun can be read once its friend's page was deleted on another phone", async (stage) => {
  const { page, person, open, see, press, write } = stage
  const { data } = await person.client.from('friend_pages').insert({ name: 'Sara' }).select('id').single()
  await open('/friends')
  await press(/^Sara/)
  await write('What do you notice about Sara lately?', 'She sang')
  await person.client
    .from('friend_pages')
    .delete()
    .eq('id', data?.id ?? '')
  await press('Keep this note')
  await see('This page is no longer in your book.')
  await press('Back')
  await page.waitForURL(/\/friends$/)
  await settled(page)
  await page.goForward()
  await see("This wasn't saved, and can't be any more. You can still copy it.")
  await see('She sang')
})
