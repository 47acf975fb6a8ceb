/*
 * Runs the day photo store against a test backend with two fresh people, so rows, files and access
 * rules take part in each result. Ann is signed in on the app's own client and owns the photos,
 * Eve is there to be refused. Failures are staged by replacing the global `fetch`, and `afterEach`
 * puts it back. Expected results are spelled out in full over `NONE`, so a counter that should
 * have stayed at zero is checked as well.
 */
import { backend } from '@/core/data/backend'
import { store } from '@/platform/store'
import { newPerson, type Person } from '../../../../backend/testing'
import {
  addDayPhotos,
  bringBackDay,
  deleteDayPhoto,
  forgetSignedDayPhoto,
  getDayPhoto,
  listDayPhotos,
  listSkippedDays,
  moveDayPhoto,
  type PickedDayPhoto,
  resurfaceablePhotos,
  saveCaption,
  setHiddenFromResurface,
  signDayPhoto,
  skipDay,
  skippedAmong,
} from './day-photos-store'

const DAY = '2026-03-05'
const NEXT = '2026-03-06'
/**
 * Nine bytes, as `picked` says in its `bytes`. They are compared again after a download.
 */
const BYTES = [0xff, 0xd8, 0xff, 0xda, 0, 2, 7, 0xff, 0xd9]
const NONE = { added: 0, already: 0, full: 0, failed: 0, offline: false }

let ann: Person
let eve: Person

/**
 * The app's client holds one session, so whoever signed in last is the one that the store acts
 * for.
 */
async function signIn({ email, password }: Person) {
  const { error } = await backend.auth.signInWithPassword({ email, password })
  if (error) throw error
}

beforeEach(async () => {
  ;[ann, eve] = await Promise.all([newPerson(), newPerson()])
  // Only after both people exist, so that Ann's session is the one each test begins with.
  await signIn(ann)
  await store.set('wendlow-files:///a.jpg', `data:image/jpeg;base64,${btoa(String.fromCharCode(...BYTES))}`)
})
// Runs after a failed test too, so a replaced `fetch` doesn't reach the next one.
afterEach(() => jest.restoreAllMocks())
// The client's refresh timer could otherwise keep the test process alive.
afterAll(() => backend.auth.stopAutoRefresh())

/**
 * The number sets both the minute and the fingerprint: `picked(4)` was taken at 10:04 as "photo
 * 4". Equal numbers are thus the same photo to the store, and numbers must stay below 60 to give a
 * valid time.
 */
const picked = (n: number, over: Partial<PickedDayPhoto> = {}): PickedDayPhoto => ({
  localDate: DAY,
  takenAt: `2026-03-05T10:${String(n).padStart(2, '0')}:00.000Z`,
  dateSource: 'photo',
  uri: 'wendlow-files:///a.jpg',
  width: 40,
  height: 30,
  bytes: 9,
  mimeType: 'image/jpeg',
  fingerprint: `photo ${n}`,
  ...over,
})

/**
 * `some(3, 23)` gives photos 23, 24 and 25, so a second batch doesn't repeat the first.
 */
const some = (count: number, from = 0) => Array.from({ length: count }, (_, n) => picked(from + n))

async function photosOf(day: string) {
  const answer = await listDayPhotos(ann.id, day)
  if (answer.state !== 'ready') throw new Error(answer.state)
  return answer.value
}

const filesStored = async () => (await ann.client.storage.from('day-photos').list(ann.id)).data?.length

/** Lets the requests to a path through, but loses the answers to the first ones. */
function loseAnswers(path: string, count: number) {
  // Taken before the spy is set, or the replacement would call itself.
  const send = globalThis.fetch
  let lost = 0
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    // The request is sent before the error is thrown, so the server has done its work and only the
    // caller doesn't know.
    const answer = await send(input, init)
    const [url, method] = input instanceof Request ? [input.url, input.method] : [String(input), init?.method]
    // Only POST requests to the path count. Once `count` answers are lost, the rest come through.
    if (method !== 'POST' || !url.includes(path) || lost === count) return answer
    lost += 1
    throw new TypeError('Network request failed')
  })
}

test('the same photo stays single, in one pick, in the next and in two adds at once', async () => {
  expect(await addDayPhotos(ann.id, [picked(1), picked(1)])).toEqual({ ...NONE, added: 1, already: 1 })
  expect(await addDayPhotos(ann.id, [picked(1)])).toEqual({ ...NONE, already: 1 })
  // Adds wait in line, so the second one reads the row that the first has stored and finds its
  // photo there.
  const both = await Promise.all([addDayPhotos(ann.id, [picked(2)]), addDayPhotos(ann.id, [picked(2)])])
  expect(both.map(({ added, already }) => [added, already])).toEqual([
    [1, 0],
    [0, 1],
  ])
  expect(await photosOf(DAY)).toHaveLength(2)
})

test('a photo whose answer got lost is neither lost nor doubled', async () => {
  loseAnswers('/rest/v1/day_photos', 1)
  expect(await addDayPhotos(ann.id, [picked(1)])).toEqual({ ...NONE, added: 1 })
  jest.restoreAllMocks()

  // Enough losses to outlast the repeated tries. The add reports a failure although the row is
  // stored, which is why the next add answers "already".
  loseAnswers('/rest/v1/day_photos', 9)
  expect(await addDayPhotos(ann.id, [picked(2)])).toEqual({ ...NONE, failed: 1, offline: true })
  jest.restoreAllMocks()
  expect(await addDayPhotos(ann.id, [picked(2)])).toEqual({ ...NONE, already: 1 })

  const photos = await photosOf(DAY)
  expect(photos).toHaveLength(2)
  // Each row must still have its file: a lost answer must not lead to the upload being removed.
  for (const { path } of photos) {
    const file = await fetch((await signDayPhoto(path)) ?? '')
    expect([...new Uint8Array(await file.arrayBuffer())]).toEqual(BYTES)
  }
})

test('a photo is stored as what the phone has made of it', async () => {
  // The name says webp but the data is a JPEG, and the stored path has to follow the data.
  const uri = 'wendlow-files:///b.webp'
  await store.set(uri, `data:image/jpeg;base64,${btoa(String.fromCharCode(...BYTES))}`)
  expect(await addDayPhotos(ann.id, [picked(1, { uri })])).toEqual({ ...NONE, added: 1 })
  expect(await photosOf(DAY)).toEqual([expect.objectContaining({ path: expect.stringMatching(/\.jpg$/) })])
})

test('without a network nothing is stored, and the photos can be added again', async () => {
  const down = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'))
  // The first query, which counts what the days hold, fails already. All three photos are reported
  // as failed before any upload begins.
  expect(await addDayPhotos(ann.id, some(3))).toEqual({ ...NONE, failed: 3, offline: true })
  expect(await listDayPhotos(ann.id, DAY)).toEqual({ state: 'failed' })
  down.mockRestore()
  expect(await addDayPhotos(ann.id, some(3))).toEqual({ ...NONE, added: 3 })
})

test('a day takes 24, a refused photo leaves no file, and a move finds the day full', async () => {
  expect(await addDayPhotos(ann.id, some(23))).toEqual({ ...NONE, added: 23 })
  // Photo 23 takes the last of the 24 places. The other two are turned away by the store's own
  // count, without an upload.
  expect(await addDayPhotos(ann.id, some(3, 23))).toEqual({ ...NONE, added: 1, full: 2 })

  // Another phone of hers fills the next day after this one has counted it.
  const rows = Array.from({ length: 24 }, (_, n) => ({ path: `${ann.id}/${n}.jpg`, local_date: NEXT }))
  const send = globalThis.fetch
  // The rows go in at the storage request: after the store has counted the day as empty, and
  // before it inserts its own row. So here the server's limit has to refuse the photo, not the
  // count. The insert itself goes to another path and doesn't set this off again.
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    if (String(input).includes('/storage/')) await ann.client.from('day_photos').insert(rows)
    return send(input, init)
  })
  expect(await addDayPhotos(ann.id, [picked(40)], NEXT)).toEqual({ ...NONE, full: 1 })
  jest.restoreAllMocks()
  // 23 files and 1 from the two adds. The refused photo's upload was removed again, and the 24
  // rows put in by hand have no files.
  expect(await filesStored()).toBe(24)

  const [first] = await photosOf(DAY)
  expect(await moveDayPhoto(ann.id, first?.id ?? '', NEXT)).toBe('full')
  expect(await moveDayPhoto(ann.id, first?.id ?? '', '2026-03-07')).toBe('ok')
  // A move marks the day as chosen by the person but leaves the time of the photo alone.
  expect(await photosOf('2026-03-07')).toMatchObject([{ date_source: 'chosen', taken_at: first?.taken_at }])
})

test('photos put on one day keep the time they were taken, and those without one come last', async () => {
  // Without a fingerprint a photo can't be recognised as stored already, and without a time it
  // sorts after the others.
  const untimed = picked(0, { takenAt: null, fingerprint: null, dateSource: 'chosen' })
  // The chosen day wins over the photo's own: `picked(4)` says `DAY` and still lands on `NEXT`.
  await addDayPhotos(ann.id, [untimed, picked(9), picked(4, { localDate: DAY })], NEXT)
  const photos = await photosOf(NEXT)
  expect(photos.map(({ taken_at }) => taken_at && new Date(taken_at).getUTCMinutes())).toEqual([4, 9, null])
  expect(photos.every(({ date_source }) => date_source === 'chosen')).toBe(true)
})

test('a photo is captioned, kept from coming back and deleted by its owner alone', async () => {
  await addDayPhotos(ann.id, some(2))
  const [photo, other] = await photosOf(DAY)
  if (!photo || !other) throw new Error('No photos')
  expect(await saveCaption(ann.id, photo.id, `  ${'sea '.repeat(200)}`, [])).toMatchObject({ state: 'ready' })
  expect(await setHiddenFromResurface(ann.id, photo.id, true)).toBe(true)
  // 800 letters and spaces, after the leading blanks, are cut to 500, which is 125 times "sea ".
  // The blank at the end goes too, so 499 remain.
  expect(await getDayPhoto(ann.id, photo.id)).toMatchObject({
    state: 'ready',
    value: { caption: 'sea '.repeat(125).trim(), hidden_from_resurface: true },
  })
  expect(await resurfaceablePhotos(ann.id, [DAY])).toEqual([{ id: other.id, local_date: DAY, path: other.path }])

  // Signed while the file exists, to show further down that an address handed out earlier stops
  // working once the file is deleted.
  const url = await signDayPhoto(photo.path)
  await signIn(eve)
  expect(await signDayPhoto(photo.path)).toBeNull()
  expect(await saveCaption(eve.id, photo.id, 'mine', [])).toMatchObject({ why: 'gone' })
  // The answer isn't looked at. What counts is that Ann can still sign the file afterwards.
  await deleteDayPhoto(eve.id, photo)
  await signIn(ann)
  expect(await signDayPhoto(photo.path)).not.toBeNull()

  expect(await deleteDayPhoto(ann.id, photo)).toBe(true)
  expect(await photosOf(DAY)).toHaveLength(1)
  expect((await fetch(url ?? '')).ok).toBe(false)
  expect(await getDayPhoto(ann.id, photo.id)).toEqual({ state: 'ready', value: null })
})

test('views that ask at once share one signing, and a forgotten address is signed anew', async () => {
  await addDayPhotos(ann.id, some(5))
  const paths = (await photosOf(DAY)).map(({ path }) => path)
  const requests = jest.spyOn(globalThis, 'fetch')
  // Five paths asked for together make one request. The second round is answered from what is kept
  // and makes none.
  const urls = await Promise.all(paths.map(signDayPhoto))
  expect(new Set(urls).size).toBe(5)
  await Promise.all(paths.map(signDayPhoto))
  expect(requests).toHaveBeenCalledTimes(1)
  // Forgetting one path costs one more request, which makes two in all.
  forgetSignedDayPhoto(paths[0] ?? '')
  await Promise.all(paths.map(signDayPhoto))
  expect(requests).toHaveBeenCalledTimes(2)
})

test('a day that is kept away can be brought back', async () => {
  // Skipping the same day twice succeeds both times, since a repeated row is ignored.
  expect([await skipDay(ann.id, DAY), await skipDay(ann.id, DAY), await skipDay(ann.id, NEXT)]).toEqual([
    true,
    true,
    true,
  ])
  // Sorted by the day itself, newest first, and `DAY` is listed once.
  expect(await listSkippedDays(ann.id)).toEqual({ state: 'ready', value: [NEXT, DAY] })
  expect(await skippedAmong(ann.id, [DAY, '2020-01-01'])).toEqual({ skipped: new Set([DAY]), ready: true })
  // With no days to look up, the server is still asked, so `ready` tells that the list exists.
  expect(await skippedAmong(ann.id, [])).toEqual({ skipped: new Set(), ready: true })
  expect(await bringBackDay(ann.id, DAY)).toBe(true)
  expect(await listSkippedDays(ann.id)).toEqual({ state: 'ready', value: [NEXT] })
})
