import sharp from 'sharp'
import { backend } from '@/core/data/backend'
import { signChatMedia, toStoredChatMedia } from '@/core/files/chat-media'
import { uploadChatImage } from '@/core/files/photos'
import { uuidv4 } from '@/core/ids'
import { newPerson, writeLately } from '../../../backend/testing'
import { addThought, removeThought } from './thoughts-store'

afterAll(() => backend.auth.stopAutoRefresh())

test('a photo goes with its thought, also for whoever has its address', async () => {
  const ann = await newPerson()
  await writeLately(ann)
  await backend.auth.signInWithPassword(ann)
  const taken = await sharp({ create: { width: 2, height: 2, channels: 3, background: 'red' } })
    .png()
    .toBuffer()
  const uri = `data:image/png;base64,${taken.toString('base64')}`
  const picture = await toStoredChatMedia(await uploadChatImage(uri, ann.id))
  const id = uuidv4()
  expect(await addThought(id, { uid: ann.id, text: '', picture, anon: false })).toMatchObject({ state: 'ready' })
  const url = (await signChatMedia(picture)) ?? ''
  expect((await fetch(url)).ok).toBe(true)
  expect(await removeThought({ id, photo_url: picture }, ann.id)).toMatchObject({ state: 'ready' })
  expect((await fetch(url)).ok).toBe(false)
})
