import { shiftDay } from '../../src/core/days'
import { newPerson, operate, type Person, runDue } from '../testing'

const DAY = '2026-03-05'
const NEXT = '2026-03-06'

let ann: Person
let eve: Person
beforeEach(async () => {
  ;[ann, eve] = await Promise.all([newPerson(), newPerson()])
})

const photo = (n: number, local_date = DAY) => ({ path: `${ann.id}/${local_date}-${n}.jpg`, local_date })
const many = (count: number, day = DAY) => Array.from({ length: count }, (_, n) => photo(n, day))

test('nobody else reaches a photo, its file or the days that are kept away', async () => {
  const { path } = photo(1)
  const files = ann.client.storage.from('day-photos')
  const jpeg = new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xd9])], { type: 'image/jpeg' })
  expect((await files.upload(path, jpeg)).error).toBeNull()
  await ann.client.from('day_photos').insert(photo(1))
  await ann.client.from('resurface_skips').insert({ local_date: DAY })

  const signed = await files.createSignedUrl(path, 60)
  expect((await fetch(signed.data?.signedUrl ?? '')).status).toBe(200)

  // With the path in hand a stranger gets nothing, by any road.
  const theirs = eve.client.storage.from('day-photos')
  expect((await theirs.createSignedUrl(path, 60)).error).not.toBeNull()
  expect((await theirs.createSignedUrls([path], 60)).data).toMatchObject([{ signedUrl: null }])
  expect((await theirs.download(path)).error).not.toBeNull()
  expect((await theirs.list(ann.id)).data).toEqual([])
  expect((await theirs.upload(path, jpeg, { upsert: true })).error).not.toBeNull()
  expect((await theirs.upload(`${ann.id}/new.jpg`, jpeg)).error).not.toBeNull()
  expect((await theirs.copy(path, `${eve.id}/mine.jpg`)).error).not.toBeNull()
  await theirs.remove([path])
  expect((await fetch(files.getPublicUrl(path).data.publicUrl)).ok).toBe(false)
  const address = new URL(signed.data?.signedUrl ?? '')
  for (const token of ['', `${address.searchParams.get('token')}x`]) {
    address.searchParams.set('token', token)
    expect((await fetch(address)).ok).toBe(false)
  }
  expect((await files.download(path)).error).toBeNull()

  for (const table of ['day_photos', 'resurface_skips']) {
    const rows = eve.client.from(table)
    expect((await rows.select('local_date')).data).toEqual([])
    expect((await rows.delete().eq('user_id', ann.id).select('local_date')).data).toEqual([])
    expect((await rows.update({ local_date: NEXT }).eq('user_id', ann.id).select('local_date')).data).toEqual([])
  }
  const forged = [
    eve.client.from('day_photos').insert({ ...photo(2), user_id: ann.id }),
    eve.client.from('resurface_skips').insert({ local_date: NEXT, user_id: ann.id }),
  ]
  for (const { error } of await Promise.all(forged)) expect(error?.code).toBe('42501')
  // A row of one's own that names somebody else's file.
  expect((await eve.client.from('day_photos').insert(photo(2))).error?.code).toBe('23514')
})

test('a day holds 24 photos, also when they are moved there', async () => {
  const rows = ann.client.from('day_photos')
  expect((await rows.insert(many(24))).error).toBeNull()
  expect((await rows.insert(photo(24))).error?.message).toContain('day_photos_full')
  // What is there already may be sent or changed again.
  expect((await rows.insert(photo(3))).error?.code).toBe('23505')
  expect((await rows.update({ local_date: DAY, caption: 'Sea' }).eq('path', photo(3).path)).error).toBeNull()

  await rows.insert(many(2, NEXT))
  const moved = await rows.update({ local_date: DAY }).eq('path', photo(0, NEXT).path)
  expect(moved.error?.message).toContain('day_photos_full')
  await rows.delete().eq('path', photo(5).path)
  // Both would go into the one free place.
  expect((await rows.update({ local_date: DAY }).eq('local_date', NEXT)).error?.message).toContain('day_photos_full')
  expect((await rows.update({ local_date: DAY }).eq('path', photo(0, NEXT).path)).error).toBeNull()
  const { count } = await rows.select('id', { count: 'exact', head: true }).eq('local_date', DAY)
  expect(count).toBe(24)
})

test('one request with thousands of days leaves everybody else room', async () => {
  const rows = Array.from({ length: 9000 }, (_, n) => photo(n, shiftDay('1950-01-01', n)))
  expect((await ann.client.from('day_photos').insert(rows)).error).toBeNull()
})

test('a photo that nothing names goes after a day, and no other', async () => {
  const jpeg = new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xd9])], { type: 'image/jpeg' })
  const put = async (bucket: string, name: string) => {
    const path = `${ann.id}/${name}`
    expect((await ann.client.storage.from(bucket).upload(path, jpeg)).error).toBeNull()
    return path
  }
  const meal = `${DAY}-${crypto.randomUUID()}.jpg`
  const [named, plain, address, face, eaten] = await Promise.all([
    put('day-photos', `${DAY}-1-1.jpg`),
    put('journal-media', '2-1.jpg'),
    put('journal-media', '2-2.jpg'),
    put('avatars', '31.jpg'),
    put('food-photos', meal),
    put('day-photos', 'mine.jpg'),
    put('day-photos', `${DAY}-1-2.jpg`),
    put('journal-media', '2-3.jpg'),
    put('avatars', '32.jpg'),
    put('food-photos', `${DAY}-${crypto.randomUUID()}.jpg`),
    put('skin-photos', `${DAY}-small-${crypto.randomUUID()}.jpg`),
  ])
  await ann.client.from('day_photos').insert({ path: named, local_date: DAY })
  await ann.client.from('food_logs').insert({ local_date: DAY, meal: 'lunch', name: 'Dal', photo_path: eaten })
  const page = await ann.client.from('journal_entries').insert({ date: DAY }).select('id').single()
  const urls = [plain, `https://old.example/storage/v1/object/public/journal-media/${address}?v=1`]
  await ann.client.from('journal_media').insert(urls.map((url) => ({ url, entry_id: page.data?.id })))
  await ann.client
    .from('users')
    .update({ avatar_url: `avatars/${face}` })
    .eq('id', ann.id)

  const left = async () => {
    await operate('delete from private.last_done')
    do await runDue()
    while ((await operate('select from private.last_done where reached is not null')).length > 0)
    const files = await operate<{ name: string }>('select name from storage.objects where owner = $1', [ann.id])
    return files.map(({ name }) => name.slice(ann.id.length + 1)).sort()
  }
  expect(await left()).toHaveLength(11)
  await operate("update storage.objects set created_at = now() - interval '25 hours' where owner = $1", [ann.id])
  // More than one round looks at.
  await operate(
    `insert into storage.objects (bucket_id, name, owner, version, metadata, created_at)
     select 'day-photos', $1 || '/9-' || n || '.jpg', $1::uuid, gen_random_uuid(), '{}', now() - interval '2 days'
     from generate_series(1, 1200) n`,
    [ann.id],
  )
  expect(await left()).toEqual(['2-1.jpg', '2-2.jpg', `${DAY}-1-1.jpg`, '31.jpg', meal, 'mine.jpg'].sort())
})
