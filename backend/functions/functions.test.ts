import { newPerson, type Person } from '../testing.ts'

/** What a function answers, or the word with which it refuses. */
async function call({ client }: Person, name: string, body: object) {
  const { data, error } = await client.functions.invoke(name, { body })
  return error ? (await error.context.json()).error : data
}

test('pictures are found by their words, page by page, and can be loaded', async () => {
  const person = await newPerson()
  const slugs = async (body: object) => {
    const { data } = await call(person, 'gif-search', body)
    return [data.data.map(({ slug }: { slug: string }) => slug), data.has_next]
  }
  expect(await call(person, 'gif-search', { action: 'status' })).toEqual({ ready: true })
  expect(await slugs({ action: 'search', kind: 'gifs', q: 'Rest', page: 1 })).toEqual([['tea-time', 'calm-sea'], false])
  const [first, hasNext] = await slugs({ action: 'trending', kind: 'gifs', page: 1 })
  const [second, hasMore] = await slugs({ action: 'trending', kind: 'gifs', page: 2 })
  expect([hasNext, hasMore, new Set([...first, ...second]).size]).toEqual([true, false, 8])
  const { data } = await call(person, 'gif-search', { action: 'trending', kind: 'stickers', page: 1 })
  const picture = await fetch(data.data[0].file.md.gif.url)
  expect((await picture.text()).slice(0, 6)).toBe('GIF89a')
})
