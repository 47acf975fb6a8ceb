import { newPerson, type Person } from '../testing'

const DAY = '2026-03-05'
const JPEG = new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xd9])], { type: 'image/jpeg' })

let ann: Person
let eve: Person
beforeEach(async () => {
  ;[ann, eve] = await Promise.all([newPerson(), newPerson()])
})

test("nobody else reaches what somebody ate, nor its photo, and an address doesn't work for long", async () => {
  const path = `${ann.id}/${DAY}-${crypto.randomUUID()}.jpg`
  const files = ann.client.storage.from('food-photos')
  expect((await files.upload(path, JPEG)).error).toBeNull()
  const row = { local_date: DAY, meal: 'lunch', name: 'Dal', photo_path: path }
  expect((await ann.client.from('food_logs').insert(row)).error).toBeNull()
  await ann.client.from('my_foods').insert({ name: 'Dal' })
  await ann.client.from('food_favourites').insert({ fav_key: 'name:dal|', name: 'Dal' })

  for (const table of ['food_logs', 'my_foods', 'food_favourites']) {
    const rows = eve.client.from(table)
    expect((await rows.select('name')).data).toEqual([])
    expect((await rows.delete().eq('user_id', ann.id).select('name')).data).toEqual([])
    expect((await rows.update({ name: 'Cake' }).eq('user_id', ann.id).select('name')).data).toEqual([])
  }
  // Neither an entry in her name nor one of Eve's own that names her photo.
  const forged = { ...row, user_id: ann.id, photo_path: null }
  expect((await eve.client.from('food_logs').insert(forged)).error?.code).toBe('42501')
  expect((await eve.client.from('food_logs').insert(row)).error?.code).toBe('23514')

  const theirs = eve.client.storage.from('food-photos')
  expect((await theirs.createSignedUrl(path, 60)).error).not.toBeNull()
  expect((await theirs.download(path)).error).not.toBeNull()
  expect((await theirs.upload(path, JPEG, { upsert: true })).error).not.toBeNull()
  await theirs.remove([path])
  expect((await fetch(files.getPublicUrl(path).data.publicUrl)).ok).toBe(false)

  const signed = (await files.createSignedUrl(path, 2)).data?.signedUrl ?? ''
  expect((await fetch(signed)).status).toBe(200)
  await new Promise((done) => setTimeout(done, 3000))
  expect((await fetch(signed)).ok).toBe(false)
})
