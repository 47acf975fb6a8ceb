import assert from 'node:assert/strict'
import { hold, tap } from './finger.ts'
import { holdRequests } from './hold-answer.ts'
import { journey, type Stage } from './stage.ts'

const PICKED = /your vote/

async function newCircle({ person }: Stage, ...others: Stage[]): Promise<string> {
  const { data } = await person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  for (const other of others) await other.person.client.rpc('join_circle', { code: data?.join_code })
  return `/chat/${data?.id}?kind=circle&title=Crew`
}

const openPolls = async ({ page, press }: Stage) => {
  await press('Photo, file, poll and more')
  await page.getByRole('button', { name: 'Poll', exact: true }).click()
}

journey('A circle is asked once, votes in its chat, and sees the counts as they come', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const ben = await ada.another('Ben')
  const chat = await newCircle(ada, ben)
  await ben.open(chat)
  await open(chat)

  // The answer gets lost, but the chat brings the poll.
  await openPolls(ada)
  await press('Write my own')
  await write('Question', 'Who cooks the best soup?')
  await see('Polls here are about plans and choices, not about people.')
  await write('Question', 'Which soup?')
  await write('Option 1', 'Lentil')
  await write('Option 2', 'Pumpkin')
  await ada.loseAnswer(/create_circle_poll/)
  await press('Send poll')
  await press('New poll')
  assert.equal(await page.getByLabel('Question').inputValue(), 'When shall we meet?')
  await page.keyboard.press('Escape')

  const option = (who: Stage, name: string) => who.page.getByRole('button', { name: new RegExp(`^${name}`) })
  await ben.see('Which soup?')
  // Held, a choice opens what can be done with the message, and is no vote.
  await hold(option(ben, 'Lentil'), 'Report message')
  await ben.page.keyboard.press('Escape')
  await ben.page.getByRole('dialog').waitFor({ state: 'detached' })
  await ben.see('Tap one to vote. Results show after you vote.')
  // It was counted, and only the answer got lost: another press would take it back.
  await ben.loseAnswer(/circle_poll_votes/)
  await tap(option(ben, 'Lentil'))
  await ben.page.getByRole('button', { name: 'Lentil, your vote, 1 vote' }).waitFor()
  await ben.page.getByText("Couldn't save your vote. Try again.").waitFor({ state: 'detached' })
  await option(ada, 'Lentil').click()
  await ben.page.getByRole('button', { name: 'Lentil, your vote, 2 votes' }).waitFor()
  await option(ada, 'Pumpkin').click()
  await page.getByRole('button', { name: 'Pumpkin, your vote, 1 vote' }).waitFor()
  await option(ada, 'Pumpkin').click()
  await see('Tap one to vote. Results show after you vote.')
  assert.equal(await page.getByRole('button', { name: PICKED }).count(), 0)

  // On a slow line a vote shows at once, also to whoever left and came back, and the last one counts.
  await open('/messages')
  await press(/^Crew/)
  await option(ada, 'Lentil').waitFor()
  const goOn = await holdRequests(ada, /rest\/v1\/circle_poll_votes/)
  await option(ada, 'Lentil').click()
  await page.getByRole('button', { name: /^Lentil, your vote/ }).waitFor()
  await press('Back')
  await press(/^Crew/)
  await page.getByRole('button', { name: /^Lentil, your vote/ }).waitFor()
  await option(ada, 'Pumpkin').click()
  goOn()
  await ben.page.getByRole('button', { name: 'Pumpkin, 1 vote' }).waitFor()
  await page.getByRole('button', { name: 'Pumpkin, your vote, 1 vote' }).waitFor()

  await openPolls(ada)
  const close = await holdRequests(ada, /rest\/v1\/circle_polls\?id=eq/)
  await press('Close poll')
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await openPolls(ada)
  await see('Named, closed')
  close()
  await ben.see('Most picked')
  await see('Named, closed')
  await ben.see('Most picked')
  const { data } = await person.client.from('circle_messages').select('content')
  assert.deepEqual(data, [{ content: 'Poll: Which soup?' }])
})

journey('Who reports a poll sees it nowhere any more', async (ada) => {
  const ben = await ada.another('Ben')
  const chat = await newCircle(ada, ben)
  await ben.open(chat)
  await openPolls(ben)
  await ben.press('Yes, no or maybe')
  await ben.write('Question', 'Skip class on Monday?')
  await ben.press('Send poll')

  await ada.open(chat)
  await ada.see('Skip class on Monday?')
  await openPolls(ada)
  await ada.press('Report this poll')
  await ada.press('Something else')
  await ada.page.getByRole('button', { name: 'Report', exact: true }).last().click()
  await ada.press('Done')
  await ada.page.getByText('Skip class on Monday?').first().waitFor({ state: 'detached' })
})

journey('A poll stands once in its chat, however far one scrolls past it', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const chat = await newCircle(ada)
  const say = async (about: string) => {
    const circle_id = chat.slice('/chat/'.length, chat.indexOf('?'))
    const lines = Array.from({ length: 20 }, (_, at) => ({ circle_id, user_id: person.id, content: `${about} ${at}` }))
    const { error } = await person.client.from('circle_messages').insert(lines)
    assert.equal(error, null)
  }
  await say('Before')
  await open(chat)
  await openPolls(ada)
  await press('Yes, no or maybe')
  await write('Question', 'Soup on Monday?')
  await press('Send poll')
  await see('Tap one to vote. Results show after you vote.')
  await say('After')
  await open(chat)
  // All were said in one moment, so that any may be the last.
  await see('After')

  const { width = 0, height = 0 } = page.viewportSize() ?? {}
  await page.mouse.move(width / 2, height / 2)
  let most = 0
  for (const way of [-1, 1, -1, 1]) {
    for (let turn = 0; turn < 8; turn += 1) {
      await page.mouse.wheel(0, way * 500)
      await page.waitForTimeout(100)
      most = Math.max(most, await page.getByText('Soup on Monday?').count())
    }
  }
  assert.equal(most, 1)
})
