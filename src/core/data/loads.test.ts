import { changed, onChanged } from './changed'
import { forgetCopiesBut, readCopy } from './copies'
import { justLoaded, loadsAreOf, makeLoader } from './loads'

type Answer = { resolve: (value: string[]) => void; reject: () => void }

/** A server that answers when the test says so. */
function slowServer() {
  const asked: Answer[] = []
  const load = () => new Promise<string[]>((resolve, reject) => asked.push({ resolve, reject }))
  return { asked, load }
}

const settle = () => new Promise((done) => setImmediate(done))

function screen(key: string, load: () => Promise<string[]>) {
  const loader = makeLoader<string[]>()
  loader.want(key, load)
  return loader
}

test('an answer that a newer load has overtaken is dropped', async () => {
  const { asked, load } = slowServer()
  const loader = screen('overtaken', load)
  loader.visit()
  loader.reload()
  asked[1]?.resolve(['new'])
  await settle()
  asked[0]?.resolve(['old'])
  await settle()
  expect(loader.state()).toMatchObject({ data: ['new'], loading: false, failed: false })
})

test('a reload that fails leaves what is on the screen, and a first load that fails says so', async () => {
  const { asked, load } = slowServer()
  const loader = screen('failing', load)
  loader.visit()
  asked[0]?.reject()
  await settle()
  expect(loader.state()).toMatchObject({ data: null, loading: false, failed: true })
  loader.reload()
  expect(loader.state()).toMatchObject({ loading: true, failed: false })
  asked[1]?.resolve(['here'])
  await settle()
  loader.refresh()
  expect(loader.state()).toMatchObject({ data: ['here'], refreshing: true })
  asked[2]?.reject()
  await settle()
  expect(loader.state()).toMatchObject({ data: ['here'], failed: true, refreshing: false })
})

test('what the phone knows better than its copy is laid over it before it shows', async () => {
  loadsAreOf('mia')
  const copy = { name: 'counted', overlaid: async (kept: string[]) => [...kept, 'waiting'] }
  const loader = makeLoader<string[]>()
  loader.want('mia:1', async () => ['stored'], [], copy)
  await loader.visit()
  while (!(await readCopy('mia', 'counted'))) await settle()
  const later = makeLoader<string[]>()
  later.want('mia:2', () => Promise.reject(new Error('fetch failed')), [], copy)
  await later.visit()
  expect(later.state()).toMatchObject({ data: ['stored', 'waiting'], failed: true })
  expect((await readCopy('mia', 'counted'))?.value).toEqual(['stored'])
})

test('an answer that says it failed counts as a failure', async () => {
  const loader = makeLoader<{ logs: string[]; failed: boolean }>()
  let failed = false
  loader.want('says failed', async () => ({ logs: failed ? [] : ['a'], failed }))
  await loader.visit()
  failed = true
  await loader.reload()
  expect(loader.state()).toMatchObject({ data: { logs: ['a'] }, failed: true })
})

test('a change made by hand is not taken back by a load begun before it', async () => {
  const { asked, load } = slowServer()
  const loader = screen('changed', load)
  loader.visit()
  asked[0]?.resolve(['a'])
  await settle()
  loader.visit()
  loader.change((list) => [...list, 'b'])
  asked[1]?.resolve(['a'])
  await settle()
  expect(loader.state().data).toEqual(['a', 'b'])
  asked[2]?.resolve(['a', 'b', 'c'])
  await settle()
  expect(loader.state().data).toEqual(['a', 'b', 'c'])
})

test('a screen that is visited again after a change asks anew', async () => {
  const { asked, load } = slowServer()
  const loader = screen('visited again', load)
  loader.visit()
  asked[0]?.resolve(['a'])
  await settle()
  loader.visit()
  loader.change((list) => [...list, 'b'])
  loader.visit()
  asked[1]?.resolve(['a'])
  await settle()
  expect(loader.state().data).toEqual(['a', 'b'])
})

test('equal loads under way share one request; a reload asks anew', async () => {
  const { asked, load } = slowServer()
  const [one, two] = [screen('shared', load), screen('shared', load)]
  one.visit()
  two.visit()
  expect(asked).toHaveLength(1)
  two.reload()
  expect(asked).toHaveLength(2)
  for (const answer of asked) answer.resolve(['x'])
  await settle()
  expect([one.state().data, two.state().data]).toEqual([['x'], ['x']])
})

test('a screen begins with what was last shown, until somebody else signs in', async () => {
  loadsAreOf('ada')
  const { asked, load } = slowServer()
  const first = screen('day', load)
  first.visit()
  asked[0]?.resolve(['a'])
  await settle()
  first.change((list) => [...list, 'b'])

  const again = makeLoader<string[]>()
  expect(again.state('day')).toMatchObject({ data: ['a', 'b'], fresh: false, loading: false })
  again.want('day', load)
  again.visit()
  asked[1]?.reject()
  await settle()
  expect(again.state()).toMatchObject({ data: ['a', 'b'], fresh: false, failed: true })

  again.visit()
  loadsAreOf('bob')
  asked[2]?.resolve(['of ada'])
  await settle()
  expect(makeLoader().state('day')).toMatchObject({ data: null, loading: true })
})

test('what follows a screen shares its answer, until something is written or somebody else signs in', async () => {
  loadsAreOf('dan')
  const { asked, load } = slowServer()
  const loader = screen('listed', load)
  loader.visit()
  const meanwhile = justLoaded('listed', load)
  asked[0]?.resolve(['a'])
  expect([await meanwhile, await justLoaded('listed', load)]).toEqual([['a'], ['a']])
  expect(asked).toHaveLength(1)

  const isAskedAnew = () => {
    const before = asked.length
    void justLoaded('listed', load)
    return asked.length > before
  }
  changed('habits')
  expect(isAskedAnew()).toBe(true)
  const visited = loader.visit()
  asked.at(-1)?.resolve(['b'])
  await visited
  expect(isAskedAnew()).toBe(false)
  // What was changed by hand, ahead of the server, is no answer of it.
  loader.change((list) => [...list, 'c'])
  expect(isAskedAnew()).toBe(true)
  loadsAreOf('eve')
  expect(isAskedAnew()).toBe(true)
})

test('loads follow what was written to their tables, together, and never with an answer from before', async () => {
  const { asked, load } = slowServer()
  const loaders = [makeLoader<string[]>(), makeLoader<string[]>(), makeLoader<string[]>()]
  const stops = loaders.map((loader, at) => {
    loader.want(at < 2 ? 'followed' : 'other', load, [at < 2 ? 'habits' : 'water_logs'])
    loader.visit()
    return onChanged(loader.hear)
  })
  expect(asked).toHaveLength(2)
  changed('habit_logs')
  changed('habits')
  await new Promise((done) => setTimeout(done, 60))
  expect(asked).toHaveLength(3)
  asked[2]?.resolve(['new'])
  asked[0]?.resolve(['old'])
  await settle()
  expect(loaders.map((loader) => loader.state().data)).toEqual([['new'], ['new'], null])
  for (const stop of stops) stop()
})

test('without a network the phone shows what it kept, and since when', async () => {
  loadsAreOf('cleo')
  const online = makeLoader<string[]>()
  online.want('kept', async () => ['a'], [], 'list')
  await online.visit()
  while (!(await readCopy('cleo', 'list'))) await settle()

  // The app is started anew.
  loadsAreOf('')
  loadsAreOf('cleo')
  let offline = true
  const later = makeLoader<string[]>()
  later.want('kept', async () => (offline ? Promise.reject(new Error('fetch failed')) : ['b']), [], 'list')
  await later.visit()
  expect(later.state()).toMatchObject({ data: ['a'], fresh: false, loading: false, savedAt: expect.any(String) })
  offline = false
  await later.reload()
  expect(later.state()).toMatchObject({ data: ['b'], fresh: true, failed: false, savedAt: null })

  // What is pressed hours later makes the rest no newer.
  jest.useFakeTimers({ now: Date.now() + 7_200_000, doNotFake: ['setImmediate'] })
  later.change((list) => [...list, 'pressed'])
  jest.useRealTimers()
  await settle()
  const copy = await readCopy<string[]>('cleo', 'list')
  expect(copy?.value).toEqual(['b', 'pressed'])
  expect(Date.parse(copy?.savedAt ?? '')).toBeLessThan(Date.now() + 60_000)
})

test('of answers that the phone keeps only in part the others leave an earlier one, or take it away', async () => {
  loadsAreOf('picky')
  const loader = makeLoader<string>()
  const kept: (string | undefined)[] = []
  for (const answer of ['whole', 'half', 'gone']) {
    const keeps = (it: string) => it === 'whole' || (it === 'half' && 'earlier')
    loader.want('picky', async () => answer, [], { name: 'picky', keeps })
    await loader.reload()
    await settle()
    kept.push((await readCopy<string>('picky', 'picky'))?.value)
  }
  expect(kept).toEqual(['whole', 'whole', undefined])
})

test('a place that takes over from another has its answer, until something is written', async () => {
  const { asked, load } = slowServer()
  screen('handed', load).visit()
  asked[0]?.resolve(['a'])
  await settle()
  const next = screen('handed', load)
  await next.visit()
  expect(next.state()).toMatchObject({ data: ['a'], fresh: true, loading: false })
  expect(asked).toHaveLength(1)
  changed('habits')
  screen('handed', load).visit()
  next.visit()
  expect(asked).toHaveLength(2)
})

test('a circle that one is no longer in is shown neither from the phone nor from memory', async () => {
  loadsAreOf('lea')
  const [circle, challenge] = ['b0000000-0000-4000-8000-000000000001', 'b0000000-0000-4000-8000-000000000002']
  const pages = [
    ['circle', { name: `circle:${circle}`, keeps: () => true }],
    ['challenge', { name: `challenge:${challenge}`, keeps: () => true, of: () => `circle:${circle}` }],
  ] as const
  const keyOf = (copy: { name: string }) => `lea:${copy.name}`
  for (const [words, copy] of pages) {
    const loader = makeLoader<string>()
    loader.want(keyOf(copy), async () => words, [], copy)
    await loader.visit()
    while (!(await readCopy('lea', copy.name))) await settle()
  }
  await forgetCopiesBut('lea', 'circle', [])
  for (const [, copy] of pages) {
    const later = makeLoader<string>()
    later.want(keyOf(copy), () => Promise.reject(new Error('fetch failed')), [], copy)
    await later.visit()
    expect(later.state()).toMatchObject({ data: null, failed: true })
  }
})
