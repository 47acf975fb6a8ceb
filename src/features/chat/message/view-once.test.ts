import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { toast } from '@/ui/motion/toast'
import { newPerson, type Person, writeLately } from '../../../../backend/testing'
import { messageOf } from '../thread/rows'
import { holdOpened, openViewOnce, viewOnceOf } from './view-once'

// The phone and the browser have one, the tests' engine has none.
class Reader {
  result = ''
  onload = () => {}
  async readAsDataURL(file: Blob) {
    this.result = `data:${file.type};base64,${Buffer.from(await file.arrayBuffer()).toString('base64')}`
    this.onload()
  }
}
Object.assign(global, { FileReader: Reader })

const PHOTO = Buffer.from([0xff, 0xd8, 0xff, 0xe0, 0])

let me: Person
let ann: Person
beforeAll(async () => {
  ;[me, ann] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
  await writeLately(me, ann)
})
afterAll(() => backend.auth.stopAutoRefresh())

test('a photo for one look survives a lost connection, and is over after its look', async () => {
  const chat = (await ann.client.rpc('start_dm', { _peer: me.id })).data
  const path = `${ann.id}/1.jpg`
  await ann.client.storage.from('chat-media').upload(path, PHOTO, { contentType: 'image/jpeg' })
  const row = { id: uuidv4(), conversation_id: chat, user_id: ann.id, media_url: path, view_once: true }
  expect((await ann.client.from('messages').insert(row)).error).toBeNull()
  const message = messageOf(row)
  const said = jest.spyOn(toast, 'show').mockReturnValue()
  const open = async () => {
    await viewOnceOf(me.id, row.id)
    await openViewOnce(me.id, { kind: 'dm', id: chat }, message)
    return viewOnceOf(me.id, row.id)
  }

  const lost = jest.spyOn(global, 'fetch').mockImplementation(() => Promise.reject(new TypeError('Failed to fetch')))
  expect(await open()).toBe('unseen')
  expect(said.mock.lastCall?.[0].text).toContain('Check your connection')
  lost.mockRestore()
  let leave = holdOpened(chat)
  const opening = openViewOnce(me.id, { kind: 'dm', id: chat }, message)
  leave()
  await opening
  expect(await viewOnceOf(me.id, row.id)).toBe('unseen')
  leave = holdOpened(chat)
  const photo = { uri: `data:image/jpeg;base64,${PHOTO.toString('base64')}` }
  expect(await open()).toEqual(photo)
  // A look into another chat from there.
  holdOpened('other')()
  expect(await viewOnceOf(me.id, row.id)).toEqual(photo)

  expect((await backend.storage.from('chat-media').download(path)).error).not.toBeNull()
  leave()
  expect(await viewOnceOf(me.id, row.id)).toBe('seen')
  expect(await viewOnceOf(ann.id, row.id)).toBe('unseen')
})
