/*
 * Checks which bucket path a row's value names, then uploads, signs, fetches and copies files as
 * people made for the run. The table at the top is plain text work, while the grouped tests share
 * one person, who is signed in on `backend` before they start. Each stored path begins with its
 * owner's id, and signing and forwarding depend on that.
 */
import sharp from 'sharp'
import { store } from '@/platform/store'
import { newPerson, type Person } from '../../../backend/testing'
import { backend } from '../data/backend'
import { chatMediaPath, copyChatMediaForForward, signChatMedia, toStoredChatMedia } from './chat-media'
import { uploadChatFile, uploadChatImage } from './photos'

const ANN = '0f8fad5b-d9cb-469f-a165-70867728950e'

// A bare path counts only as 36 hex digits or hyphens, one slash and a name, so a second folder
// gives null. `%E0%A4%A` stops within an escape, which makes decoding throw, and the raw text is
// kept. The `file:` row would match the address pattern, but is turned away before it.
test.each([
  [`https://x/storage/v1/object/public/chat-media/${ANN}/a%20b.pdf`, `${ANN}/a b.pdf`],
  [`https://x/storage/v1/object/sign/chat-media/${ANN}/1.jpg?token=a.b`, `${ANN}/1.jpg`],
  [`https://x/storage/v1/object/public/chat-media/${ANN}/%E0%A4%A`, `${ANN}/%E0%A4%A`],
  [`${ANN}/1.jpg`, `${ANN}/1.jpg`],
  [`${ANN}/in/1.jpg`, null],
  ['short/1.jpg', null],
  [`file:///object/public/chat-media/${ANN}/1.jpg`, null],
  ['https://elsewhere/a.gif', null],
  ['gif:{"id":1}', null],
  ['', null],
  [null, null],
])('%s names %s', (value, path) => expect(chatMediaPath(value)).toBe(path))

describe('with files of people', () => {
  let ann: Person
  beforeAll(async () => {
    ann = await newPerson()
    await backend.auth.signInWithPassword(ann)
  })
  // The signed-in client renews its session on a timer, which would otherwise outlive the tests.
  afterAll(() => backend.auth.stopAutoRefresh())

  test('an uploaded file is named by its path, opens, and needs no copy to be forwarded by its owner', async () => {
    await store.set('wendlow-files:///list.txt', `data:text/plain;base64,${btoa('milk')}`)
    const stored = await toStoredChatMedia(await uploadChatFile('wendlow-files:///list.txt', ann.id, 'list.txt'))
    // The name's own point is written as `_2E`, and the ending follows once more in plain letters.
    // A path instead of an address also shows that the server called these files private.
    expect(stored).toMatch(new RegExp(`^${ann.id}/\\d+-\\d+\\.list_2Etxt\\.txt$`))
    // False takes the shared signer, true a signature of its own through `signOnce`; both must
    // open the file.
    for (const fresh of [false, true]) {
      const url = await signChatMedia(stored, undefined, fresh)
      expect(await (await fetch(url ?? '')).text()).toBe('milk')
    }
    expect(await copyChatMediaForForward(stored ?? '', ann.id)).toBe(stored)
  })

  test.each(['png', 'webp'] as const)('a shared %s arrives without the place where it was taken', async (format) => {
    // The position goes into the Exif block: 51/1, 30/1 and 0/1 are 51 degrees and 30 minutes, or
    // 51.5 north.
    const taken = await sharp({ create: { width: 2, height: 2, channels: 3, background: 'red' } })
      .withExif({ IFD3: { GPSLatitudeRef: 'N', GPSLatitude: '51/1 30/1 0/1' } })
      .toFormat(format)
      .toBuffer()
    const uri = `data:image/${format};base64,${taken.toString('base64')}`
    const url = await signChatMedia(await toStoredChatMedia(await uploadChatImage(uri, ann.id)))
    const arrived = await sharp(Buffer.from(await (await fetch(url ?? '')).arrayBuffer())).metadata()
    // A length on the left proves that the picture had notes before the upload. Without it, a
    // picture made without any would pass too.
    expect([(await sharp(taken).metadata()).exif?.length, arrived.exif]).toEqual([expect.any(Number), undefined])
    expect(arrived).toMatchObject({ format, width: 2 })
  })

  test("somebody else's file gives no address, and nothing is forwarded without its file", async () => {
    const ben = await newPerson()
    const path = `${ben.id}/1.txt`
    await ben.client.storage.from('chat-media').upload(path, 'secret', { contentType: 'text/plain' })
    expect(await signChatMedia(path)).toBeNull()
    // Null takes both a refused copy and a server that keeps the files private; otherwise the
    // value itself would come back.
    expect(await copyChatMediaForForward(path, ann.id)).toBeNull()
    expect(await copyChatMediaForForward('gif:1', ann.id)).toBe('gif:1')
  })
})
