import assert from 'node:assert/strict'
import { writeLately } from '../backend/testing.ts'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { hold } from './finger.ts'
import { journey } from './stage.ts'

journey(
  'The list of chats tells at once what was said, and a chat that was put away comes back with it',
  async (stage) => {
    const { page, person, open, see, press, another, offline } = stage
    const bo = await another('Bo')
    await writeLately(person, bo.person)
    await open('/messages')
    await see('No chats yet')

    const { data: chat } = await bo.person.client.rpc('start_dm', { _peer: person.id })
    const say = async (content: string) => {
      const row = { conversation_id: chat, user_id: bo.person.id, content }
      const { error } = await bo.person.client.from('messages').insert(row)
      assert.equal(error, null)
    }
    await say('Shall we walk?')
    await see('Shall we walk?')
    const chatWithBo = page.getByRole('link', { name: /Bo/ })
    await hold(chatWithBo, /^Archive\b/)
    await press(/^Archive/)
    await see('Every chat is archived. Each one comes back when a new message arrives.')
    await press('Archived chats, 1')
    await see('Each one comes back by itself when a new message arrives.')
    await hold(chatWithBo, /^Unarchive/)
    await press(/^Unarchive/)
    await page.getByRole('heading', { name: 'Chats' }).waitFor()
    await see('Log by typing')
    await hold(chatWithBo, /^Archive\b/)
    await press(/^Archive/)
    await see('Archived (1)')
    await say('At six')
    await see('At six')
    assert.equal(await page.getByText('Archived (1)').count(), 0)

    // What is taken back while one reads it has gone from the list, too, also where no network is left to ask.
    await say('Or at nine')
    await chatWithBo.click()
    await see('Or at nine')
    await atRest(page)
    const told = page.waitForResponse(/inbox_rows/)
    await bo.person.client.from('messages').update({ deleted_at: new Date().toISOString() }).eq('content', 'Or at nine')
    await told
    await settled(page)
    await offline()
    await press('Back')
    await page.getByRole('heading', { name: 'Chats' }).waitFor()
    await see('At six')
    assert.equal(await page.getByText('Or at nine').count(), 0)
  },
)

journey(
  'Somebody is found by a part of their handle, and whoever can’t be written to yet is told why',
  async (stage) => {
    const { page, person, open, see, press, write, another } = stage
    const name = `Marigold ${person.id.slice(0, 8)}`
    const other = await another(name)
    const { data } = await other.person.client.from('users').select('username').eq('id', other.person.id).single()
    await open('/messages')
    await press('New chat')
    await see('Message someone new')
    await write('Search by name or @handle', 'zz-nobody-here')
    await see('No one found')
    await write('Search by name or @handle', `@${data?.username}`)
    await press(new RegExp(name))
    await see(/^You can't start a 1-on-1 with this person yet/)
    // Whoever is found next isn't meant by it.
    await write('Search by name or @handle', name)
    await page.getByText(/^You can't start a 1-on-1/).waitFor({ state: 'detached' })
    await writeLately(person, other.person)
    await press(new RegExp(name))
    await page.waitForURL('**/chat/**')
    await page.goBack()
    await see('Log by typing')
  },
)
