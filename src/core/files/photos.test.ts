/*
 * Uploads files and asks for their addresses through the real client, as one of two people made
 * for this run. Each test starts with Ann signed in, puts its own photo on the phone, and judges
 * an address by the bytes that it answers. The signer behind the addresses lives as long as the
 * module, so what it remembers passes from test to test.
 */
import { store } from '@/platform/store'
import { newPerson, type Person } from '../../../backend/testing'
import { backend } from '../data/backend'
import { uploadAvatar, uploadChatFile, uploadEntryImage, uploadEntryImageFor } from './photos'
import {
  forgetSignedPhoto,
  journalPath,
  publicUrl,
  removeJournalFiles,
  signJournalPhoto,
  signJournalPhotos,
} from './signed-photos'

const PHOTO = [0xff, 0xd8, 0xff, 0xda, 0, 2, 7, 0xff, 0xd9]
/**
 * `PHOTO` with six bytes put in after its first two. An upload must take exactly these out again.
 */
const WITH_NOTE = [0xff, 0xd8, 0xff, 0xfe, 0, 4, 65, 66, ...PHOTO.slice(2)]

async function photoOnPhone(name: string) {
  const uri = `wendlow-files:///${name}`
  await store.set(uri, `data:image/jpeg;base64,${btoa(String.fromCharCode(...WITH_NOTE))}`)
  return uri
}

async function signIn({ email, password }: Person) {
  const { error } = await backend.auth.signInWithPassword({ email, password })
  if (error) throw error
}

/**
 * A refusal gives the status number in place of bytes, so it can never equal a photo.
 */
const bytesAt = async (url: string | null | undefined) => {
  const answer = await fetch(url ?? '')
  return answer.ok ? [...new Uint8Array(await answer.arrayBuffer())] : answer.status
}

let ann: Person
let ben: Person

beforeAll(async () => {
  ;[ann, ben] = await Promise.all([newPerson(), newPerson()])
})

beforeEach(() => signIn(ann))
// Without this the rejecting `fetch` of the lost network would also break the next test's sign-in.
afterEach(() => jest.restoreAllMocks())
afterAll(() => backend.auth.stopAutoRefresh())

test('a photo is stored without its notes, and its owner gets an address for it', async () => {
  const path = (await uploadEntryImage(await photoOnPhone('a.jpg'), ann.id)) ?? ''
  expect(path).toMatch(new RegExp(`^${ann.id}/\\d+-\\d+\\.jpg$`))
  const url = await signJournalPhoto(path)
  expect(await bytesAt(url)).toEqual(PHOTO)
  expect(journalPath(url ?? '')).toBe(path)

  // The whole signed address will do here: `journalPath` cuts it back to the path and drops the
  // query.
  await removeJournalFiles([url ?? ''])
  forgetSignedPhoto(path)
  expect(await bytesAt(await signJournalPhoto(path))).not.toEqual(PHOTO)
})

test('others see a profile photo from what its row says', async () => {
  const avatar_url = await uploadAvatar(await photoOnPhone('face.jpg'), ann.id)
  await backend.from('users').update({ avatar_url }).eq('id', ann.id)
  const { data } = await ben.client.from('users').select('avatar_url').eq('id', ann.id).single()
  expect(await bytesAt(publicUrl(data?.avatar_url))).toEqual(PHOTO)
})

test('an upload tells a lost file from a lost network and from a refusal', async () => {
  const uri = await photoOnPhone('b.jpg')
  expect(await uploadEntryImageFor('wendlow-files:///gone.jpg', ann.id)).toEqual({ gone: true })
  // Ann is signed in but writes to Ben's folder, so the server refuses. That is neither a lost
  // file nor a lost network.
  expect(await uploadEntryImageFor(uri, ben.id)).toEqual({ failed: true })
  expect(await uploadChatFile(uri, ben.id, 'b.pdf', 'application/pdf')).toBeNull()
  // Stands after the other uploads, since from here on every request rejects.
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'))
  expect(await uploadEntryImageFor(uri, ann.id)).toEqual({ offline: true })
})

test('photos asked for at about the same time share a request, fifty at a time, and are remembered', async () => {
  const requests = jest.spyOn(globalThis, 'fetch')
  const signings = () => requests.mock.calls.filter(([url]) => String(url).includes('/object/sign/')).length
  const paths = await Promise.all(
    ['c.jpg', 'd.jpg'].map(async (name) => (await uploadEntryImage(await photoOnPhone(name), ann.id)) ?? ''),
  )
  const urls = await Promise.all(paths.map(signJournalPhoto))
  // The first call starts the timer and the second joins its batch before it fires, so both paths
  // go out in one request.
  expect(signings()).toBe(1)
  expect(await Promise.all(paths.map(signJournalPhoto))).toEqual(urls)
  expect(signings()).toBe(1)
  await signJournalPhotos(Array.from({ length: 120 }, (_, n) => `${ann.id}/${n}.jpg`))
  // 120 new paths make slices of 50, 50 and 20: three requests on top of the first. The files
  // needn't exist, as only requests are counted.
  expect(signings()).toBe(4)
})

test('nobody gets an address that was signed for somebody else', async () => {
  const path = (await uploadEntryImage(await photoOnPhone('e.jpg'), ann.id)) ?? ''
  const url = await signJournalPhoto(path)
  expect(await bytesAt(url)).toEqual(PHOTO)
  // The change of person empties the signer's memory. Otherwise Ben would be handed Ann's
  // remembered address.
  await signIn(ben)
  const other = await signJournalPhoto(path)
  expect(other).not.toBe(url)
  expect(await bytesAt(other)).not.toEqual(PHOTO)
})
