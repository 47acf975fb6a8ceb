import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { newPerson, type Person } from '../../../backend/testing'
import { addAvoid, loadAvoid } from './avoid-store'
import { loadCheckins, saveFeel, saveLine, saveWords, takeBackCheckin } from './checkins-store'
import { removeLabelPhoto, setLabelPhoto } from './label-store'
import { addPhoto, deletePhoto, deletePhotos, loadPhotos } from './photos-store'
import { addProduct, countFinished, finishProduct, loadFinished, loadProducts, setProduct } from './products-store'

let me: Person

beforeAll(async () => {
  jest.spyOn(console, 'info').mockImplementation(() => {})
  me = await newPerson()
  await backend.auth.signInWithPassword({ email: me.email, password: me.password })
})

const ready = <T>(answer: { state: string; value?: T }): T => {
  if (answer.state !== 'ready') throw new Error(JSON.stringify(answer))
  return answer.value as T
}

const DAY = '2026-03-10'
const PHOTO = { uri: `data:image/png;base64,${btoa('\x89PNG\r\n\x1a\n')}`, type: 'image/png' }
const filesIn = async (folder: string) => (await me.client.storage.from('skin-photos').list(folder)).data?.length

const serum = {
  ...{ name: '  ', brand: null, category: 'serum', actives: ['aha', 'bha', 'aha'], openedOn: null, paoMonths: 90 },
  ...{ expiresOn: null, patchStartedOn: null, patchStatus: null, note: ' ', toTry: true, ingredients: 'Aqua' },
}

test('a wish becomes a product of the shelf, is finished, and keeps what a change leaves out', async () => {
  const { id } = ready(await addProduct(me.id, uuidv4(), serum))
  expect(ready(await setProduct(id, { toTry: false }))).toMatchObject({
    ...{ name: 'Product', actives: ['aha', 'bha'], paoMonths: 60, note: null, toTry: false, ingredients: 'Aqua' },
  })
  ready(await finishProduct(id, true))
  expect([ready(await loadProducts(me.id)), ready(await countFinished(me.id))]).toEqual([[], 1])
  expect(ready(await loadFinished(me.id))).toMatchObject([{ id, ingredients: null }])
  ready(await finishProduct(id, false))
  expect(ready(await loadProducts(me.id))).toMatchObject([{ id, archivedAt: null }])
})

test('a word is on the list once, whatever its case, and the list ends at 50', async () => {
  const add = (word: string) => addAvoid(me.id, { id: uuidv4(), word, note: null })
  ready(await add(' Parfum '))
  expect(await add('parfum')).toMatchObject({ why: 'taken' })
  await Promise.all(Array.from({ length: 49 }, (_, n) => add(`word ${n}`)))
  expect(await add('one more')).toMatchObject({ why: 'refused', message: 'skin_avoid_full' })
  expect(ready(await loadAvoid(me.id))[0]?.word).toBe('Parfum')
})

test("a face leaves a day's words alone, and is only taken back while it stands alone", async () => {
  const { id } = ready(await saveFeel(me.id, DAY, 2))
  ready(await saveWords(me.id, DAY, { tags: ['Dry'] }, { tags: [] }))
  ready(await saveLine(me.id, DAY, ' After the sun ', [null]))
  expect(ready(await saveFeel(me.id, DAY, 7.6))).toMatchObject({ id, feel: 5, tags: ['Dry'], note: 'After the sun' })
  expect(await takeBackCheckin(id)).toMatchObject({ why: 'taken' })
  ready(await saveWords(me.id, DAY, { tags: [] }, { tags: ['Dry'] }))
  ready(await saveLine(me.id, DAY, '', ['After the sun']))
  ready(await takeBackCheckin(id))
  ready(await takeBackCheckin(id))
  expect(ready(await loadCheckins(me.id, DAY, DAY))).toEqual([])
  expect(await saveWords(me.id, DAY, { tags: ['Dry'] }, { tags: [] })).toMatchObject({ why: 'gone' })
})

test('a photo that is sent again is there once, and leaves no file behind once it is deleted', async () => {
  const photo = { id: uuidv4(), localDate: DAY, area: 'left', photo: PHOTO }
  const first = ready(await addPhoto(me.id, photo))
  expect(ready(await addPhoto(me.id, photo)).path).toBe(first.path)
  const next = ready(await addPhoto(me.id, { ...photo, id: uuidv4(), localDate: '2026-03-11' }))
  expect(ready(await loadPhotos(me.id)).map(({ id }) => id)).toEqual([next.id, first.id])
  expect(await filesIn(me.id)).toBe(2)
  const stranger = (await newPerson()).client.storage.from('skin-photos')
  expect((await stranger.createSignedUrl(first.path, 60)).data).toBeNull()
  expect((await stranger.download(first.path)).data).toBeNull()
  expect((await stranger.list(me.id)).data).toEqual([])
  ready(await deletePhoto(first))
  expect(await deletePhotos([next])).toBe(0)
  expect([ready(await loadPhotos(me.id)), await filesIn(me.id)]).toEqual([[], 0])
})

test("a product's label is replaced and removed with its file, and one of a product that is gone isn't kept", async () => {
  const product = ready(await addProduct(me.id, uuidv4(), serum))
  const folder = `${me.id}/products/${product.id}`
  const first = ready(await setLabelPhoto(me.id, product, PHOTO))
  const photoPath = ready(await setLabelPhoto(me.id, { ...product, photoPath: first }, PHOTO))
  expect(await filesIn(folder)).toBe(1)
  // This phone still shows the first one.
  ready(await removeLabelPhoto({ ...product, photoPath: first }))
  expect(ready(await loadProducts(me.id))).toMatchObject([{ photoPath }, {}])
  ready(await removeLabelPhoto({ ...product, photoPath }))
  expect(await filesIn(folder)).toBe(0)
  const gone = { id: uuidv4(), photoPath: null }
  expect(await setLabelPhoto(me.id, gone, PHOTO)).toMatchObject({ why: 'gone' })
  expect(await filesIn(`${me.id}/products/${gone.id}`)).toBe(0)
})
