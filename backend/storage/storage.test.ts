import { createClient } from '@supabase/supabase-js'
import { newPerson, operate, type Person } from '../testing.ts'

const url = process.env.BACKEND_URL ?? ''

const png = (text: string) => new Blob([text], { type: 'image/png' })

const refuses = (status: number) => expect.objectContaining({ error: expect.objectContaining({ status }) })

async function photoOf(owner: Person, bucket = 'journal-media') {
  const path = `${owner.id}/day/a photo (ä).png`
  const { error } = await owner.client.storage.from(bucket).upload(path, png('mine'))
  expect(error).toBeNull()
  return path
}

test('a private file is its owner’s alone, whatever is asked', async () => {
  const [owner, other] = await Promise.all([newPerson(), newPerson()])
  const path = await photoOf(owner)
  const [mine, theirs] = [owner, other].map(({ client }) => client.storage.from('journal-media'))
  if (!mine || !theirs) throw new Error('nobody there')

  expect(await (await mine.download(path)).data?.text()).toBe('mine')
  expect((await mine.list(`${owner.id}`)).data).toEqual([expect.objectContaining({ name: 'day', id: null })])

  expect(await theirs.download(path)).toEqual(refuses(404))
  expect(await theirs.createSignedUrl(path, 60)).toEqual(refuses(404))
  expect((await theirs.createSignedUrls([path], 60)).data).toEqual([expect.objectContaining({ path, signedUrl: null })])
  expect((await theirs.list(`${owner.id}/day`)).data).toEqual([])
  expect(await theirs.copy(path, `${other.id}/copy.png`)).toEqual(refuses(404))
  expect(await theirs.move(path, `${other.id}/moved.png`)).toEqual(refuses(404))
  expect((await theirs.remove([path])).data).toEqual([])
  expect(await theirs.upload(path, png('theirs'), { upsert: true })).toEqual(refuses(403))
  expect(await theirs.upload(`${owner.id}/new.png`, png('theirs'))).toEqual(refuses(403))
  expect((await fetch(mine.getPublicUrl(path).data.publicUrl)).status).toBe(404)

  expect(await (await mine.download(path)).data?.text()).toBe('mine')
  expect((await mine.remove([path])).data).toHaveLength(1)
  expect(await mine.download(path)).toEqual(refuses(404))
})

test('a signed address opens one file until it ends', async () => {
  const owner = await newPerson()
  const path = await photoOf(owner)
  const files = owner.client.storage.from('journal-media')
  const [long, short] = await Promise.all([files.createSignedUrls([path, 'none'], 60), files.createSignedUrl(path, 1)])
  const url = long.data?.[0]?.signedUrl ?? ''
  expect(long.data?.[1]?.signedUrl).toBeNull()
  expect(await (await fetch(url)).text()).toBe('mine')
  const part = await fetch(url, { headers: { range: 'bytes=1-2' } })
  expect([part.status, await part.text()]).toEqual([206, 'in'])
  expect((await fetch(url.replace('journal-media', 'chat-media'))).status).toBe(400)
  await new Promise((done) => setTimeout(done, 1100))
  expect((await fetch(short.data?.signedUrl ?? '')).status).toBe(400)
})

test('a signed address follows the access rules of the one who asked for it, and lasts a day at most', async () => {
  const [owner, friend] = await Promise.all([newPerson(), newPerson()])
  const path = await photoOf(owner)
  const rule = `"a friend looks at ${owner.id}"`
  await operate(
    `create policy ${rule} on storage.objects for select to authenticated
     using (starts_with(name, '${owner.id}') and auth.uid() = '${friend.id}')`,
  )
  const theirs = friend.client.storage.from('journal-media')
  const url = (await theirs.createSignedUrl(path, 3_000_000_000)).data?.signedUrl ?? ''
  expect(await (await fetch(url)).text()).toBe('mine')
  const claims = JSON.parse(atob(new URL(url).searchParams.get('token')?.split('.')[1] ?? ''))
  expect(claims.exp - claims.iat).toBe(86_400)
  // As a block would.
  await operate(`drop policy ${rule} on storage.objects`)
  expect((await fetch(url)).status).toBe(404)
})

test('whoever is signed out is told so', async () => {
  const owner = await newPerson()
  const path = await photoOf(owner)
  const { storage } = createClient(url, process.env.BACKEND_KEY ?? '')
  const files = storage.from('journal-media')
  const answers = await Promise.all([
    files.download(path),
    files.info(path),
    files.list(owner.id),
    files.createSignedUrl(path, 60),
    files.createSignedUrls([path], 60),
    files.upload(path, png('theirs'), { upsert: true }),
    files.copy(path, 'copy.png'),
    files.move(path, 'moved.png'),
    files.remove([path]),
  ])
  for (const answer of answers) expect(answer).toEqual(refuses(401))
})

test('a public picture is replaced only when that is meant, and keeps the bucket’s limits', async () => {
  const owner = await newPerson()
  const path = `${owner.id}/1.png`
  const avatars = owner.client.storage.from('avatars')
  const bytes = new TextEncoder().encode('first').buffer
  expect((await avatars.upload(path, bytes, { contentType: 'image/png' })).error).toBeNull()
  expect(await avatars.upload(path, bytes, { contentType: 'image/png' })).toEqual(refuses(409))
  const first = (await avatars.info(path)).data?.version
  expect((await avatars.upload(path, png('second'), { upsert: true })).error).toBeNull()
  expect(await operate('select * from storage.loose_files where version = $1', [first])).toEqual([])
  const answer = await fetch(avatars.getPublicUrl(path).data.publicUrl)
  expect([answer.headers.get('content-type'), await answer.text()]).toEqual(['image/png', 'second'])

  expect(await avatars.upload(`${owner.id}/a.html`, new Blob(['x'], { type: 'text/html' }))).toEqual(refuses(415))
  expect(await avatars.upload(`${owner.id}/large.png`, png('x'.repeat(10_000_001)))).toEqual(refuses(413))
  expect(await avatars.upload(`${owner.id}/..%2Fup.png`, png('x'))).toEqual(refuses(400))
})

test('the large moving emoji are there from the start, for everybody', async () => {
  const at = (name: string) => `${url}/storage/v1/object/public/emoji/${name}`
  const [found, asked, missing, outside] = await Promise.all([
    fetch(at('v1/1f600.webp')),
    fetch(at('v1/1f600.webp'), { method: 'HEAD' }),
    fetch(at('v1/none.webp')),
    fetch(at('..%2F..%2F..%2Fassets%2Femoji%2F1f331.webp')),
  ])
  expect([found, asked, missing, outside].map(({ status }) => status)).toEqual([200, 200, 404, 404])
  expect(found.headers.get('content-type')).toBe('image/webp')
  expect((await found.arrayBuffer()).byteLength).toBe(Number(asked.headers.get('content-length')))
})
